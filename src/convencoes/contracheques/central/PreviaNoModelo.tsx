import type { DocumentoDePagamento } from '../documento'
import { type ModeloEmUso, renderizarNoModelo } from '../modelosDaEmpresa'
import { formatoDaPrevia, PreviaDoContracheque } from '../PreviaDoContracheque'
import { modeloDeContracheque } from '../papel/modelos'

export const PreviaNoModelo = ({ modelo, doc }: { modelo: ModeloEmUso; doc: DocumentoDePagamento }) => (
  <PreviaDoContracheque
    titulo={`Prévia do modelo ${modelo.nome}`}
    html={renderizarNoModelo(modelo, [doc])}
    formato={formatoDaPrevia(modeloDeContracheque(modelo.base)!)}
  />
)
