import { agoraEmISO } from '@/data/calendario/fuso'
import { deleteItem, setItem } from '@/data/gravacao/itens'
import type { Instrumento } from '../../instrumentos'
import type { Cadastros } from '../cadastros'
import { type InstrumentoEditado, instrumentoParaGravar, recusasDoInstrumento } from './edicao'

export async function gravarInstrumento(
  editado: InstrumentoEditado,
  guardado: Instrumento | null,
  empresas: Cadastros['empresas'],
): Promise<string> {
  const recusas = recusasDoInstrumento(editado, empresas)
  if (recusas.length) throw new Error(recusas.slice(0, 3).join(' '))
  const id = guardado?.id ?? `ins_${Date.now()}`
  await setItem('instrumentos', id, {
    ...instrumentoParaGravar(editado, id),
    ...(!guardado && { origem: { como: 'manual', em: agoraEmISO() } }),
  })
  return 'Convenção gravada.'
}

export async function apagarInstrumento({ id }: Instrumento): Promise<string> {
  await deleteItem('instrumentos', id)
  return 'Convenção apagada.'
}
