import { noServidor } from '@nuvem/cliente/funcoes'
import { agoraEmISO } from '@/data/calendario/fuso'
import { addItem, updateItem } from '@/data/gravacao/itens'
import { enderecoNoSite } from '@/data/texto/site'
import { hexadecimalAoAcaso } from '../emitir/idempotencia'
import { caminhoDoAtesto } from './atesto/caminhoDoAtesto'
import type { Medicao } from './tipos'

const apurarTurnos = noServidor<typeof import('./servidor/apurarTurnosDaMedicao.funcao')>('apurarTurnosDaMedicao')
const faltasDaMedicao = noServidor<typeof import('./servidor/faltasDaMedicao.funcao')>('faltasDaMedicao')
const emailAtesto = noServidor<typeof import('./servidor/emailAtesto.funcao')>('emailAtesto')

const oQueSeMede = ({ contratoId, competencia, postos }: Medicao) => ({
  contratoId,
  competencia,
  postoIds: postos.map(({ postoId }) => postoId),
})

export const apurarNoServidor = (medicao: Medicao) => apurarTurnos(oQueSeMede(medicao))
export const lerFaltasDaMedicao = async (medicao: Medicao) => (await faltasDaMedicao(oQueSeMede(medicao))).faltas

export type Apuracao = Awaited<ReturnType<typeof apurarNoServidor>>

/** Só o que o editor muda: o cliente pode ter respondido enquanto a janela estava aberta. Responde o id. */
export async function gravarMedicao(medicao: Medicao): Promise<string> {
  const { id, contratoId, clienteId, clienteNome, competencia, postos, indicadores, imr, status } = medicao
  const editado = { competencia, postos, indicadores, status, ...(imr && { imr }) }
  if (id) {
    await updateItem('medicoes', id, editado)
    return id
  }
  return addItem('medicoes', { contratoId, clienteId, clienteNome, ...editado })
}

export async function enviarParaAtesto(orgId: string, medicaoId: string): Promise<{ aviso: string; saiu: boolean }> {
  const token = hexadecimalAoAcaso(20)
  await updateItem('medicoes', medicaoId, { 'atesto.token': token, 'atesto.enviadoEm': agoraEmISO() })
  const link = enderecoNoSite(caminhoDoAtesto(orgId, medicaoId, token))
  await navigator.clipboard?.writeText(link).catch(() => null)
  try {
    const { para } = await emailAtesto({ medicaoId })
    const aviso = para
      ? `Atesto enviado por e-mail para ${para}. O link também está copiado.`
      : 'Link do atesto copiado.'
    return { aviso, saiu: true }
  } catch (erro) {
    const motivo = (erro as Error).message || 'não saiu'
    return { aviso: `Link copiado — mande ao fiscal. (E-mail automático: ${motivo})`, saiu: false }
  }
}
