import type { Rescisao } from '@/folha/rescisao/rescisaoConfirmada'
import type { AfastamentoInss } from './inss/acompanhamento'
import type { CadastroDeSaude } from './saude/cadastros/cadastroDeSaude'
import type { DetalheDaOcorrencia, Ferias, Ocorrencia, SaudeDaAusencia } from './tipos'

declare module '@nuvem/comum/colecoes' {
  interface Colecoes {
    afastamentos_inss: AfastamentoInss
    cadastros_saude: CadastroDeSaude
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
