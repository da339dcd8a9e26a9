/*
 * Lists the copies of one payslip that the employee has acknowledged and prints any of them again.
 * The copy on the portal, when it carries an acknowledgement, is passed to the hook as an entry of
 * its own. The hook's result is then narrowed to this payslip's id. Printing goes back to the
 * stored record, adds the acknowledgement and renders it in the model chosen by the caller.
 */
import { CopiasRespondidas } from '@/comunicacao/publicados/CopiasRespondidas'
import { type CopiaRespondida, useCopiasRespondidas } from '@/comunicacao/publicados/useCopiasRespondidas'
import { lerDocumentoAtual } from '@/data/gravacao/leituraAnterior'
import { comACiencia } from './comACiencia'
import { COLECAO_CONTRACHEQUES, type Contracheque } from './contracheque'
import type { EmpresaDoContracheque } from './documento'
import { type ModeloEmUso, renderizarNoModelo } from './papel/modelosDaEmpresa'
import { paraImprimir } from './papel/renderizar'

interface Props {
  /** O do contracheque no portal. */
  id: string
  funcionarioId: string
  publicado: Contracheque | null | undefined
  empresa: EmpresaDoContracheque
  modelo: ModeloEmUso
}

/** Os contracheques de um mês que a pessoa conferiu: o que está no portal, e os que deram lugar a outros. */
export function ContrachequesRespondidos({ id, funcionarioId, publicado, empresa, modelo }: Props) {
  const noPortal = (ciencia: NonNullable<Contracheque['ciencia']>): CopiaRespondida => ({
    colecao: COLECAO_CONTRACHEQUES,
    id,
    documentoId: id,
    tipo: 'contracheque',
    ciencia,
  })
  // With publicado still loading, absent or not acknowledged, the hook receives an empty list
  // here.
  const copias = useCopiasRespondidas(funcionarioId, publicado?.ciencia ? [noPortal(publicado.ciencia)] : [])

  async function papel({ colecao, id: guardadoEm }: CopiaRespondida) {
    // The copy's own collection and id are used, not the props, so a replaced payslip prints its
    // own figures.
    const guardado = (await lerDocumentoAtual(colecao, guardadoEm)) as unknown as Contracheque | null
    if (!guardado) throw new Error('Este papel já não está guardado.')
    return paraImprimir(renderizarNoModelo(modelo, [comACiencia(guardado, empresa)]))
  }

  // The hook is keyed by employee, so entries of other documents are dropped here.
  return <CopiasRespondidas copias={copias.filter(({ documentoId }) => documentoId === id)} papel={papel} />
}
