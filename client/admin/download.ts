export const downloadJsonAsAFile = (data: unknown, name = 'jsonfile') => {
  const link = document.createElement('a')
  link.download = `${name}.json`
  link.href = `data:application/json;charset=utf-8;,${encodeURIComponent(JSON.stringify(data))}`
  link.target = '_blank'
  document.body.append(link)
  link.click()
  link.remove()
}
