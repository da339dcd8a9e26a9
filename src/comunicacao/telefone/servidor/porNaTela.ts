import type { Transacao } from '@nuvem/servidor/banco'
import { agoraEmISO } from '@/data/calendario/fuso'
import type { AvisoDaEquipe } from '../AlarmeDaCentral'

/** Toma a tela do telefone de uma pessoa. Falso quando lá ainda toca um alarme: vale mais do que este aviso. */
export async function porNaTela(
  t: Transacao,
  raiz: string,
  uid: string,
  aviso: Required<Pick<AvisoDaEquipe, 'texto' | 'de' | 'alarme'>>,
): Promise<boolean> {
  const caminho = `${raiz}/equipe_avisos/${uid}` as const
  const anterior = await t.ler(caminho)
  if (anterior?.alarme && !anterior.lidoEm) return false
  t.gravar(caminho, { ...aviso, criadoEm: agoraEmISO(), lidoEm: null })
  return true
}
