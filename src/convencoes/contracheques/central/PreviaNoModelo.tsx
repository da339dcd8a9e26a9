/*
 * Previews one payment document in the model in use, taking the paper format from the base model,
 * which must be a known one because the lookup is asserted to be non-null.
 */
import type { DocumentoDePagamento } from '@/folha/contracheques/documento'
import { formatoDaPrevia, PreviaDoContracheque } from '@/folha/contracheques/PreviaDoContracheque'
import { modeloDeContracheque } from '@/folha/contracheques/papel/modelos'
import { type ModeloEmUso, renderizarNoModelo } from '@/folha/contracheques/papel/modelosDaEmpresa'

export const PreviaNoModelo = ({ modelo, doc }: { modelo: ModeloEmUso; doc: DocumentoDePagamento }) => (
  <PreviaDoContracheque
    titulo={`Prévia do modelo ${modelo.nome}`}
    html={renderizarNoModelo(modelo, [doc])}
    formato={formatoDaPrevia(modeloDeContracheque(modelo.base)!)}
  />
)
