/*
 * Adds the collections of this module to the shared `Colecoes` interface by declaration merging,
 * which ties each name to the type of its documents. Everything here is types, so nothing runs.
 */
import type { RondaSemTrilha } from './acompanhar/rondaSemTrilha'
import type { ResumoDaNoite } from './baseamento/resumoDaNoite'
import type { ResumoDito } from './baseamento/servidor/contarAoCliente'
import type { AcompanhamentoDaEscolta } from './cliente/servidor/acompanhamento'
import type { PontoPorDizer } from './escolta/servidor/dizerQuePassou'
import type { AlertaDeEscolta, Escolta, EventoDeEscolta } from './escolta/tipos'
import type { RondaDeAntes } from './programar/servidor/rondasQueMudaram.funcao'
import type { AlteracaoDaRonda, EquipeDaRonda, ExecucaoRonda, FotoRonda, JustificativaRonda, Ronda } from './tipos'

declare module '@nuvem/comum/colecoes' {
  interface Colecoes {
    escoltas: Escolta
    /**
     * Shares the mission's id with `escoltas` but lives apart from it, because it holds the
     * addresses and the digest of the counter-password.
     */
    escoltas_acompanhamento: AcompanhamentoDaEscolta
    escoltas_alertas: AlertaDeEscolta
    escoltas_eventos: EventoDeEscolta
    escoltas_numeros: { ultimo: number }
    escoltas_por_dizer: PontoPorDizer
    rondas: Ronda
    rondas_alteracoes: AlteracaoDaRonda
    rondas_anteriores: RondaDeAntes
    /**
     * One document for each post, with the post's id.
     */
    rondas_equipe: EquipeDaRonda
    rondas_execucoes: ExecucaoRonda
    rondas_fotos: FotoRonda
    /**
     * The id joins round, day and hour, so a volta has a single reason.
     */
    rondas_justificativas: JustificativaRonda
    /** Quando se disse que não havia ninguém no ponto. */
    rondas_pontos_vazios: { em: string }
    rondas_resumos: ResumoDaNoite
    rondas_resumos_ditos: ResumoDito
    rondas_sem_trilha: RondaSemTrilha
  }
}
