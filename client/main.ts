document.body.append('Parlonet')
