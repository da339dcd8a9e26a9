import type { Periodo } from '@/data/calendario/dias'
import type { TransacaoDoExtrato } from '../../conciliacao/casar/tipos'
import type { ConexaoBancaria, ContaNoBanco } from '../tipos'

/** Uma autorização, como o agregador a conhece. */
export interface ItemNoAgregador extends Pick<ConexaoBancaria, 'instituicao' | 'status' | 'consentimentoExpiraEm'> {
  /** O ambiente que abriu a janela em que ela foi dada. */
  dono: string
  statusDetalhe?: string
  contas: ContaNoBanco[]
}

/** O que o sistema pede a um agregador de Open Finance. */
export interface Agregador {
  ambiente: 'sandbox' | 'producao'
  /** Não fala com banco nenhum. */
  ensaio: boolean
  /** A senha da janela do banco; com `itemId`, para renovar aquela autorização. */
  abrirJanela(dono: string, itemId?: string): Promise<string>
  item(itemId: string): Promise<ItemNoAgregador | null>
  lancamentos(itemId: string, idNoProvedor: string, periodo: Periodo): Promise<TransacaoDoExtrato[]>
  revogar(itemId: string): Promise<void>
}
