import { UFS } from '@/data/endereco/ufs'
import { type PropsDaSelecao, Selecao } from '@/data/ui/formulario/Selecao'

export const SelecaoDaUf = ({ vazia, ...resto }: PropsDaSelecao & { vazia: string }) => (
  <Selecao {...resto} vazio={vazia} opcoes={UFS} />
)
