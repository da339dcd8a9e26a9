/*
 * Decides whether a door tablet may write a passage it registered itself. A write that does not
 * fit the tablet or the credential gets a plain false, while one that fits but whose credential
 * had lost its value is refused with a message for the door.
 */
import type { MudancaDeDocumento, OutroRegistro } from '@nuvem/comum/acesso'
import { recusarSe } from '@nuvem/comum/erros'
import { ehCriacao } from '@nuvem/comum/mudanca'
import type { Ator } from '@/sessao/permissoes/ator'
import { aconteceuEm, ehDoTabletDaCasa } from '../tabletDaPorta'
import type { CredencialDeTerceiro } from '../tipos'

export const CREDENCIAL_SEM_VALOR = 'A credencial não vale mais — chame o coordenador.'

const MAIOR_PASSAGEM = 5_000

/** O tablet da porta registra a passagem também sem rede: a credencial valia naquela hora, nesta casa. */
export function escreveAcessoDeTerceiro(quem: Ator, mudanca: MudancaDeDocumento, outro: OutroRegistro): boolean {
  // Only creations pass, so this rule never lets a tablet change or delete a passage already
  // written.
  if (!ehCriacao(mudanca) || !ehDoTabletDaCasa(quem, mudanca)) return false
  if (JSON.stringify(mudanca.depois).length > MAIOR_PASSAGEM) return false
  const { credencialId, pessoaId, eventoId, localId, tipo, em, dispositivoId } = mudanca.depois!
  const credencial = outro('terceiros_credenciais', credencialId) as Partial<CredencialDeTerceiro> | null
  // House, event and person must match the stored credential, and the device must be the tablet's
  // own.
  const ehDela =
    aconteceuEm(em) !== null &&
    (tipo === 'entrada' || tipo === 'saida') &&
    dispositivoId === quem.perfil?.dispositivoId &&
    credencial?.localId === localId &&
    credencial?.eventoId === eventoId &&
    credencial?.pessoaId === pessoaId
  if (!ehDela) return false
  const valia = credencial?.status === 'autorizada' || String(credencial?.canceladaEm) > String(em)
  recusarSe(!valia && CREDENCIAL_SEM_VALOR)
  return true
}
