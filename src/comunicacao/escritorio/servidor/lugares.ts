import type { Banco } from '@nuvem/servidor/banco'
import { idDoEstadoDoConector } from '../waQrMotor/conector'

type Colecao =
  | 'wa_qr_ajustes'
  | 'wa_qr_conversas'
  | 'wa_qr_estado'
  | 'wa_qr_fila'
  | 'wa_qr_gestores'
  | 'wa_qr_grupos'
  | 'wa_qr_log'
  | 'wa_qr_mensagens'

export const colecaoDo = <Nome extends Colecao>(ambiente: string, colecao: Nome) =>
  `orgs/${ambiente}/${colecao}` as const
export const lugarDe = <Nome extends Colecao>(ambiente: string, colecao: Nome, id: string = idDoEstadoDoConector) =>
  `${colecaoDo(ambiente, colecao)}/${id}` as const

/** As linhas do histórico e da fila herdam desta lista quem as lê: ela tem de existir antes da primeira. */
export async function garantirGestores(banco: Banco, ambiente: string): Promise<void> {
  const caminho = lugarDe(ambiente, 'wa_qr_gestores')
  if (await banco.ler(caminho)) return
  await banco.transacao(async t => {
    if (!(await t.ler(caminho))) t.gravar(caminho, { uids: [], pessoas: {}, veem: ['admin'] })
  })
}
