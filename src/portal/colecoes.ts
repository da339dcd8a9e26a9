import type { RespostaAnterior, RespostaDoPublicado } from './respostas'

declare module '@/data/leituras/colecoes' {
  interface Colecoes {
    portal_respostas_anteriores: RespostaAnterior
    respostas_dos_publicados: RespostaDoPublicado
  }
}
