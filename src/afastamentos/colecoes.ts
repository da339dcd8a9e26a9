/*
 * Gives the stored collections of this area their record types by merging them into the shared
 * Colecoes interface, with no effect at run time.
 */
import type { Cabecalho, LinhaGuardada } from '@nuvem/comum/linhas'
import type { DecimoFechado, LinhaDoDecimoFechado } from '@/folha/decimo/decimoFechado'
import type { Rescisao } from '@/folha/rescisao/rescisaoConfirmada'
import type { AfastamentoInss } from './inss/acompanhamento'
import type { CadastroDeSaude } from './saude/cadastros/cadastroDeSaude'
import type { DetalheDaOcorrencia, Ferias, Ocorrencia, SaudeDaAusencia } from './tipos'

declare module '@nuvem/comum/colecoes' {
  interface Colecoes {
    afastamentos_inss: AfastamentoInss
    cadastros_saude: CadastroDeSaude
    /**
     * The lines are left out of the header because they are rows of their own, in
     * decimos_fechados_linhas.
     */
    decimos_fechados: Omit<DecimoFechado, 'linhas'> & Cabecalho
    decimos_fechados_linhas: LinhaGuardada<LinhaDoDecimoFechado> & {
      id: string
      funcionarioId: string
      ano: number
      empresaId: string
      deixouSaldo: boolean
    }
    ferias: Ferias
    ocorrencias: Ocorrencia
    ocorrencias_detalhe: DetalheDaOcorrencia
    ocorrencias_saude: SaudeDaAusencia & { id: string }
    rescisoes: Rescisao
  }
  interface AlemDoRegistro {
    /** O motivo vai com o fato, e guarda-se à parte. */
    ocorrencias: DetalheDaOcorrencia
  }
}
