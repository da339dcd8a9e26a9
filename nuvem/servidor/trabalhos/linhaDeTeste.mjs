import { register } from 'tsx/esm/api'

register()
const { atenderTrabalhos } = await import('./linha.ts')
const { trabalhosDeTeste } = await import('./trabalhosDeTeste.ts')
atenderTrabalhos(trabalhosDeTeste)
