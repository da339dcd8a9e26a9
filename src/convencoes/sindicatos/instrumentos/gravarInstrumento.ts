import { SEMPRE, type ValeDesde } from '@nuvem/comum/anteriores'
import { agoraEmISO } from '@/data/calendario/fuso'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { deleteItem, setItem } from '@/data/gravacao/itens'
import type { Instrumento } from '../../instrumentos'
import type { Cadastros } from '../cadastros'
import { errosDoInstrumento, type InstrumentoEditado, instrumentoEmEdicao, instrumentoParaGravar } from './edicao'

/** `aoAbrir` é a convenção como o formulário a recebeu; nulo para criar uma. */
export async function gravarInstrumento(
  editado: InstrumentoEditado,
  aoAbrir: Instrumento | null,
  empresas: Cadastros['empresas'],
  valeDesde: ValeDesde = SEMPRE,
): Promise<string> {
  const recusas = Object.values(errosDoInstrumento(editado, empresas)).filter(Boolean)
  if (recusas.length) throw new Error(recusas.slice(0, 3).join(' '))
  const id = aoAbrir?.id ?? `ins_${Date.now()}`
  const novo = instrumentoParaGravar(editado, id)
  const ler = (guardado: Instrumento) => instrumentoParaGravar(instrumentoEmEdicao(guardado), id)
  if (aoAbrir) await gravarEdicao('instrumentos', id, ler(aoAbrir), { ...novo, valeDesde }, { ler })
  else await setItem('instrumentos', id, { ...novo, origem: { como: 'manual', em: agoraEmISO() } })
  return 'Convenção gravada.'
}

export async function apagarInstrumento({ id }: Instrumento): Promise<string> {
  await deleteItem('instrumentos', id)
  return 'Convenção apagada.'
}
