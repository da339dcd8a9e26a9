import { UFS } from '@/data/endereco/ufs'
import { type PropsDaSelecao, Selecao } from '@/data/ui/formulario/Selecao'

export const SelecaoDaUf = ({ vazia, ...resto }: PropsDaSelecao & { vazia: string }) => (
  <Selecao {...resto}>
    <option value="">{vazia}</option>
    {UFS.map(uf => (
      <option key={uf}>{uf}</option>
    ))}
  </Selecao>
)
