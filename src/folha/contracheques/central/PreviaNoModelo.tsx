/*
 * Renders one document in a given model and shows the resulting HTML in the preview frame.
 */
import type { DocumentoDePagamento } from '../documento'
import { formatoDaPrevia, PreviaDoContracheque } from '../PreviaDoContracheque'
import { modeloDeContracheque } from '../papel/modelos'
import { type ModeloEmUso, renderizarNoModelo } from '../papel/modelosDaEmpresa'

/**
 * The `!` requires `modelo.base` to name a model that `modeloDeContracheque` can find.
 */
export const PreviaNoModelo = ({ modelo, doc }: { modelo: ModeloEmUso; doc: DocumentoDePagamento }) => (
  <PreviaDoContracheque
    titulo={`Prévia do modelo ${modelo.nome}`}
    html={renderizarNoModelo(modelo, [doc])}
    formato={formatoDaPrevia(modeloDeContracheque(modelo.base)!)}
  />
)
