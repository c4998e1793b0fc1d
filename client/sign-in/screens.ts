import './LoginForm'
import './LoginLayout'
