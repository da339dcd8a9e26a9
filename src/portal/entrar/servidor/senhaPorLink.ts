/*
 * An invitation link leads here to the company's name and then to a password. abrirConvite only
 * reads, while criarSenhaPeloLink needs the link and the CPF of the person it was made for. The
 * decisive checks run in a transaction, which either spends the link and prepares the account or
 * records a wrong CPF. The account is opened after that transaction ends.
 */
import { ErroDaNuvem } from '@nuvem/comum/erros'
import type { ContextoPublico } from '@nuvem/servidor/funcoes/funcao'
import { linkInvalido } from '@nuvem/servidor/links'
import type { Funcionario } from '@/cadastro/tipos'
import { soDigitos } from '@/data/texto/basico'
import type { PessoaDoPortal } from '@/sessao/tipos'
import { comPadroes } from '@/shell/identidade/identidade'
import { podeTerPortal } from '../../acessos/podeTerPortal'
import {
  abrirConta,
  type ContaPreparada,
  caminhoDoAcesso,
  conviteDe,
  liberarCpf,
  prepararConta,
} from '../../acessos/servidor/acessoDaPessoa'
import { recusarSeTrabalhaComOutra } from '../../acessos/servidor/fichaDoCpf'

const ERROS_DO_CPF = 5
/**
 * Taken from conviteDe, so links are checked with the same purpose that invitations carry.
 */
const { finalidade } = conviteDe('', '')

const caminhoDaFicha = (ambiente: string, id: string) => `orgs/${ambiente}/funcionarios/${id}` as const

/** Diz de que empresa é o convite, antes de pedir qualquer coisa a quem o abriu. */
export async function abrirConvite(
  contexto: ContextoPublico,
  org: string,
  token: string,
): Promise<{ empresa: string }> {
  const { banco, links, origem } = contexto
  const { ambiente, alvo } = await links.conferir(finalidade, token, origem)
  const ficha = await banco.ler<Funcionario>(caminhoDaFicha(ambiente, alvo))
  // The link names its own organisation, and it must be the one in the address. A person who may
  // no longer have the portal gets the same error as a bad link.
  if (ambiente !== org || !podeTerPortal(ficha)) throw linkInvalido()
  const empresa = ficha.empresaId
    ? await banco.ler<{ nome?: string }>(`orgs/${ambiente}/empresas/${ficha.empresaId}`)
    : null
  // The company's own name comes first; a missing company or an empty name falls back to the
  // organisation's display name.
  return {
    empresa: empresa?.nome || comPadroes(await banco.ler(`orgs/${ambiente}/config/layout`)).nomeExibicao,
  }
}

interface SenhaPeloLink {
  org: string
  token: string
  cpf: string
  senha: string
}

/** O link e o CPF provam quem é: dali em diante entra-se com a senha. */
export async function criarSenhaPeloLink(contexto: ContextoPublico, pedido: SenhaPeloLink): Promise<void> {
  const { banco, links, origem } = contexto
  const { ambiente, alvo } = await links.conferir(finalidade, pedido.token, origem)
  const acharFicha = (ficha: Funcionario | null): Funcionario => {
    if (ambiente !== pedido.org || !podeTerPortal(ficha)) throw linkInvalido()
    return ficha
  }
  const confere = ({ cpf }: Funcionario) => soDigitos(cpf) === soDigitos(pedido.cpf)
  const daPessoa = acharFicha(await banco.ler<Funcionario>(caminhoDaFicha(ambiente, alvo)))
  // These checks run only for a matching CPF. A wrong one raises nothing yet, because it still has
  // to be counted in the transaction.
  if (confere(daPessoa)) {
    await recusarSeTrabalhaComOutra(contexto, ambiente, daPessoa)
    await liberarCpf(contexto, ambiente, daPessoa)
  }

  const desfecho = await banco.transacao<ContaPreparada | { erros: number }>(async t => {
    // Link, record and access are all read again here: the link may have been used or revoked
    // since the first check.
    const destino = await links.conferir(finalidade, pedido.token, origem, t)
    const ficha = acharFicha(await t.ler<Funcionario>(caminhoDaFicha(ambiente, alvo)))
    const acesso = await t.ler<PessoaDoPortal>(caminhoDoAcesso(ambiente, alvo))
    if (confere(ficha)) {
      await links.revogar(destino, t)
      const como = `pelo link que ${acesso?.convidadoPor || 'a empresa'} gerou`
      return prepararConta(t, contexto, { ambiente, ficha, acesso, senha: pedido.senha, como })
    }
    // With four errors stored, the next wrong CPF makes five, which reaches the limit: the link is
    // revoked and its expiry set to now in the same transaction.
    const erros = (acesso?.errosDoConvite ?? 0) + 1
    const esgotou = erros >= ERROS_DO_CPF
    if (esgotou) await links.revogar(destino, t)
    t.mesclar(caminhoDoAcesso(ambiente, alvo), {
      errosDoConvite: erros,
      ...(esgotou && { conviteExpiraEmMs: Date.now() }),
    })
    // Returned rather than thrown, because an exception would undo the transaction and the error
    // count with it.
    return { erros }
  })
  // Only a prepared account has "uid"; the other outcome carries the number of errors and picks
  // the message below.
  if ('uid' in desfecho) return abrirConta(contexto, desfecho)
  throw new ErroDaNuvem(
    'permission-denied',
    desfecho.erros < ERROS_DO_CPF
      ? 'Este CPF não é o da pessoa a quem o link foi mandado. Confira os números.'
      : `O CPF não conferiu ${ERROS_DO_CPF} vezes, e o link deixou de valer. Peça um novo ao RH.`,
  )
}
