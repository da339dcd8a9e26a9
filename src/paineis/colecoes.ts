import type { AuditoriaDeQualidade, AvisoDoMural } from './inicio/tipos'

declare module '@/data/leituras/colecoes' {
  interface Colecoes {
    auditorias: AuditoriaDeQualidade
    avisos: AvisoDoMural
  }
}
