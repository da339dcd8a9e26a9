/*
 * Creates, lists and revokes API keys, and tells which environment a caller's key belongs to. A
 * key lives in two places under one id: the links check its secret, while the record in `chaves`
 * holds the name, the prefix and the dates. Creating and revoking change both in one transaction,
 * and quemChama accepts a key only when both still hold it.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { ErroDaNuvem, recusa, recusarSe } from '@nuvem/comum/erros'
import type { Registro } from '@nuvem/servidor/banco'
import type { ContextoPublico, Meios } from '@nuvem/servidor/funcoes/funcao'
import type { DestinoDoLink } from '@nuvem/servidor/links'
import type { AcoesDasIntegracoes, ChaveDeApi } from '../../contratos'
import { type ChaveGuardada, lugarDas } from './guardados'

/** Vale até alguém a revogar. */
const DIAS_DA_CHAVE = 36_500
const MAXIMO_DE_CHAVES = 20
/** Do começo, que só serve para a achar: o segredo vem depois. */
const LETRAS_A_VISTA = 8

/**
 * `finalidade` has to match the text quemChama passes to `conferir`.
 */
const destinoDa = (ambiente: string, id: string): DestinoDoLink => ({
  ambiente,
  finalidade: 'api-de-assinaturas',
  alvo: id,
})

export async function listarChaves({ banco }: Meios, ambiente: string): Promise<ChaveDeApi[]> {
  const chaves = await banco.buscar<ChaveGuardada>(lugarDas(ambiente, 'chaves'))
  // ISO dates sort as text; b before a puts the newest first.
  return chaves.sort((a, b) => b.criadaEm.localeCompare(a.criadaEm))
}

export function criarChave(
  { banco, links }: Meios,
  ambiente: string,
  nome: string,
): Promise<AcoesDasIntegracoes['criarChave']['responde']> {
  return banco.transacao(async t => {
    // Revoked keys stay recorded but take no place: with 20 live ones the next is refused, and
    // revoking one makes room.
    const vivas = (await t.buscar<ChaveGuardada>(lugarDas(ambiente, 'chaves'))).filter(({ revogadaEm }) => !revogadaEm)
    recusarSe(vivas.length >= MAXIMO_DE_CHAVES && `São no máximo ${MAXIMO_DE_CHAVES} chaves. Revogue uma antes.`)
    const id = novoId()
    const segredo = await links.criar(destinoDa(ambiente, id), DIAS_DA_CHAVE, t)
    const chave: ChaveGuardada = {
      nome,
      prefixo: segredo.slice(0, LETRAS_A_VISTA),
      criadaEm: new Date().toISOString(),
      ultimoUsoEm: null,
      revogadaEm: null,
    }
    t.criar(`${lugarDas(ambiente, 'chaves')}/${id}`, chave)
    // The full secret goes out only in this answer, since the record keeps just its first 8
    // characters.
    return { chave: { ...chave, id }, segredo }
  })
}

export function revogarChave({ banco, links }: Meios, ambiente: string, id: string): Promise<{ ok: true }> {
  const caminho = `${lugarDas(ambiente, 'chaves')}/${id}` as const
  return banco.transacao(async t => {
    const chave = await t.ler<ChaveGuardada>(caminho)
    if (!chave) throw recusa('Esta chave não existe mais.')
    await links.revogar(destinoDa(ambiente, id), t)
    // Revoking again succeeds and keeps the first date.
    if (!chave.revogadaEm) t.atualizar(caminho, { revogadaEm: new Date().toISOString() })
    return { ok: true } as const
  })
}

const chaveInvalida = () => new ErroDaNuvem('unauthenticated', 'A chave não existe ou foi revogada.')

/** De que empresa é o sistema que chama, pela chave que traz. */
export async function quemChama(
  { banco, links, origem }: ContextoPublico,
  segredo: string,
): Promise<{ ambiente: string; chave: Registro<ChaveGuardada> }> {
  // Only "not-found" becomes an invalid key; other failures pass through unchanged, so an outage
  // is not reported as a bad key.
  const { ambiente, alvo } = await links.conferir('api-de-assinaturas', segredo, origem).catch(erro => {
    throw erro instanceof ErroDaNuvem && erro.code === 'not-found' ? chaveInvalida() : erro
  })
  const caminho = `${lugarDas(ambiente, 'chaves')}/${alvo}` as const
  const chave = await banco.ler<ChaveGuardada>(caminho)
  if (!chave || chave.revogadaEm) throw chaveInvalida()
  await banco.atualizar(caminho, { ultimoUsoEm: new Date().toISOString() })
  return { ambiente, chave }
}
