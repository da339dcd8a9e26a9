/*
 * Deletes a person's face and lowers the `temRosto` flag inside the caller's transaction, so the
 * two change together; it returns the time even when there was no face to delete.
 */
import type { Transacao } from '@nuvem/servidor/banco'
import { agoraEmISO } from '@/data/calendario/fuso'

/** `terceiros_rostos`, com o id da pessoa. */
export const caminhoDoRosto = (orgId: string, pessoaId: string) => `orgs/${orgId}/terceiros_rostos/${pessoaId}` as const

export async function apagarRostoDe(t: Transacao, orgId: string, pessoaId: string): Promise<string> {
  const caminho = caminhoDoRosto(orgId, pessoaId)
  const pessoa = `orgs/${orgId}/terceiros_pessoas/${pessoaId}` as const
  if (await t.ler(caminho)) t.apagar(caminho)
  if (await t.ler(pessoa)) t.atualizar(pessoa, { temRosto: false })
  return agoraEmISO()
}
