import type { RondaSemTrilha } from './acompanhar/rondaSemTrilha'
import type { ResumoDaNoite } from './baseamento/resumoDaNoite'
import type { AlertaDeEscolta, Escolta, EventoDeEscolta } from './escolta/tipos'
import type { AlteracaoDaRonda, EquipeDaRonda, ExecucaoRonda, FotoRonda, JustificativaRonda, Ronda } from './tipos'

declare module '@nuvem/comum/colecoes' {
  interface Colecoes {
    escoltas: Escolta
    escoltas_alertas: AlertaDeEscolta
    escoltas_eventos: EventoDeEscolta
    rondas: Ronda
    rondas_alteracoes: AlteracaoDaRonda
    rondas_equipe: EquipeDaRonda
    rondas_execucoes: ExecucaoRonda
    rondas_fotos: FotoRonda
    rondas_justificativas: JustificativaRonda
    rondas_resumos: ResumoDaNoite
    rondas_sem_trilha: RondaSemTrilha
  }
}
