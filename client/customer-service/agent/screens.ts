/** The agent's screens load as one piece. */
import './ExternalSearch'
import './QueuePage'
import './ReadOnly'
import './visitor/VisitorHistory'
import './visitor/VisitorInfo'
