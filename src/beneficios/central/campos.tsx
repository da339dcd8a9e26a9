/*
 * Fields for building benefit orders that keep no state of their own: the current value comes in
 * through props and the choice goes straight back to the caller. The payment field reports through
 * `aoMudar`, while the supplier field reads and writes through the `Fornecedoras` object it is
 * given.
 */
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { type FormaDePagamento, OPERADORAS_VR_VA } from '../operadoras/fornecedoras'
import { FORMAS_DE_PAGAMENTO } from '../pedidos/prazos'
import type { PropostaDoPedido } from '../pedidos/tipos'
import type { Fornecedoras } from './useFornecedoras'

export const SO_QUEM_MONTA = 'Só Admin e RH montam pedido'

interface PropsDaForma {
  forma: FormaDePagamento
  aoMudar: (forma: FormaDePagamento) => void
}

export const CampoDaForma = ({ forma, aoMudar }: PropsDaForma) => (
  <CampoForm label="Forma de pagamento" className="min-w-48">
    <Selecao value={forma} aoEscolher={aoMudar} opcoes={FORMAS_DE_PAGAMENTO} />
  </CampoForm>
)

type PropsDaFornecedora = Pick<PropostaDoPedido, 'beneficio' | 'empresaId' | 'empresaNome'> & { de: Fornecedoras }

/**
 * Benefit and company together identify the choice, so the same pair has to be used for reading
 * and for writing. The company name serves just the accessible label.
 */
export const CampoDaFornecedora = ({ beneficio, empresaId, empresaNome, de }: PropsDaFornecedora) => (
  <Selecao
    aria-label={`Fornecedora de ${beneficio} de ${empresaNome}`}
    value={de.fornecedoraDe(beneficio, empresaId)}
    aoEscolher={valor => de.escolherFornecedora(beneficio, empresaId, valor)}
    vazio="— escolha a fornecedora —"
    opcoes={OPERADORAS_VR_VA}
  />
)
