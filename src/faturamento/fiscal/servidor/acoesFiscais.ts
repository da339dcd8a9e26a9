/*
 * Answers the requests about a company's fiscal certificate and about the intermediary's token,
 * which is one per organisation. agirNoFiscal is the way in: it checks rights from the loosest to
 * the strictest and hands the request to one function. Token and warning secret share a single
 * vault entry, so changing one means reading the entry first and writing both back. Of the token,
 * replies carry only the last four characters.
 */
import { randomBytes } from 'node:crypto'
import { ErroDaNuvem, recusa } from '@nuvem/comum/erros'
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import type { Empresa } from '@/cadastro/tipos'
import { anotarAcaoNaTrilha } from '@/data/servidor/trilha'
import {
  envioDoCertificado,
  receberCertificado,
  retirarDaNotaFiscal,
} from '@/esocial/servidor/governo/receberCertificado'
import { atorPode } from '@/sessao/permissoes/ator'
import { limitesDaPessoa } from '@/sessao/permissoes/limites'
import { conferirLimites } from '@/sessao/servidor/limites'
import { cuidaDoIntermediario, ehAdminDoFaturamento } from '../../direitos'
import { type AvisoRecadastrado, INTERMEDIARIO_NAO_CONFIGURADO, type SituacaoDoProvedor } from '../intermediario'

const CONTA_NO_COFRE = 'nfse/intermediario'

/**
 * Saved whole each time: whoever changes the token must carry `segredoDoAviso` over, and whoever
 * changes the secret must carry over the token and `por`.
 */
interface ContaNoIntermediario {
  token: string
  por: string
  segredoDoAviso: string
}

/**
 * Deleting borrows the `empresaId` rule from sending, so both accept the same ids. The token is
 * trimmed here, which leaves guardarToken to refuse only the spaces inside it.
 */
export const entradasFiscais = [
  z.object({ acao: z.literal('situacaoDoProvedor') }),
  envioDoCertificado.extend({ acao: z.literal('enviarCertificado') }),
  z.object({ acao: z.literal('apagarCertificado'), empresaId: envioDoCertificado.shape.empresaId }),
  z.object({ acao: z.literal('guardarToken'), tipo: z.literal('master'), token: z.string().trim().max(500) }),
  z.object({ acao: z.literal('regerarSegredo') }),
] as const

type PedidoFiscal = z.output<(typeof entradasFiscais)[number]>

const AVISO_NAO_CADASTRADO = { ok: false, motivo: INTERMEDIARIO_NAO_CONFIGURADO }

/**
 * 32 random bytes come out as 43 characters that fit in a URL unescaped.
 */
const novoSegredo = () => randomBytes(32).toString('base64url')
/**
 * A company without the `ativo` field counts as active; only an explicit false leaves it out.
 */
const usaOIntermediario = ({ fiscal, ativo }: Empresa) => fiscal?.provedor === 'focus' && ativo !== false

/** O que o cofre não abre mais é como se não estivesse lá: a tela tem de deixar colar outro token. */
const lerConta = ({ cofre, ator }: Contexto) =>
  cofre.ler<ContaNoIntermediario>(ator.orgId, CONTA_NO_COFRE).catch(erro => {
    // Only this code means "no account". Were other errors swallowed too, a passing failure would
    // look like a missing token, and guardarToken would replace a secret already in use.
    if (erro instanceof ErroDaNuvem && erro.code === 'failed-precondition') return null
    throw erro
  })

async function empresasNoIntermediario({ banco, ator }: Contexto): Promise<Empresa[]> {
  // The query is narrowed to the companies this person may see, so two people can get different
  // lists.
  const filtros = limitesDaPessoa('empresas', ator)
  return (await banco.buscar<Empresa>(`orgs/${ator.orgId}/empresas`, { filtros })).filter(usaOIntermediario)
}

async function situacaoDoProvedor(contexto: Contexto): Promise<SituacaoDoProvedor> {
  const [conta, empresas] = await Promise.all([lerConta(contexto), empresasNoIntermediario(contexto)])
  // Without an account `focus` is empty and `configurado` false. `problema` appears only if some
  // active company in reach uses the intermediary, whether or not there is a token.
  return {
    focus: conta ? { master: { dica: conta.token.slice(-4), por: conta.por } } : {},
    webhook: { configurado: !!conta, ...(empresas.length > 0 && { problema: INTERMEDIARIO_NAO_CONFIGURADO }) },
  }
}

const guardarConta = ({ banco, cofre, ator }: Contexto, conta: ContaNoIntermediario, resumo: string) =>
  banco.transacao(async t => {
    // Vault and trail both receive `t`, so the account is not saved without its trail entry.
    await cofre.guardar(ator.orgId, CONTA_NO_COFRE, conta, t)
    anotarAcaoNaTrilha(t, ator, { colecao: 'config', docId: 'servicos_fiscais', resumo })
  })

async function guardarToken(token: string, contexto: Contexto): Promise<SituacaoDoProvedor> {
  // Os quatro últimos caracteres voltam à tela: de um token curto, diriam quase tudo.
  if (!/^\S{12,}$/.test(token)) throw recusa('Isto não parece um token: copie-o inteiro, sem espaços.')
  // A new token keeps the secret already there; one is created only on the first save or when the
  // old entry no longer opens.
  const segredoDoAviso = (await lerConta(contexto))?.segredoDoAviso ?? novoSegredo()
  await guardarConta(contexto, { token, por: contexto.ator.nome, segredoDoAviso }, 'NFS-e: Token Master guardado')
  return situacaoDoProvedor(contexto)
}

async function regerarSegredo(contexto: Contexto) {
  const conta = await lerConta(contexto)
  if (!conta) throw recusa('Guarde antes o Token Master: o segredo do aviso nasce com ele.')
  // The spread keeps the token and the name of who saved it; only the secret changes.
  await guardarConta(
    contexto,
    { ...conta, segredoDoAviso: novoSegredo() },
    'NFS-e: segredo do aviso automático trocado',
  )
  const empresas = (await empresasNoIntermediario(contexto)).map(
    ({ nome }): AvisoRecadastrado => ({ nome, ...AVISO_NAO_CADASTRADO }),
  )
  return { status: await situacaoDoProvedor(contexto), empresas }
}

/**
 * Limits come before the read, so the existence of a company is checked only for someone allowed
 * to reach it.
 */
async function empresaAoAlcance(empresaId: string, contexto: Contexto): Promise<Empresa> {
  await conferirLimites(contexto, { empresa: empresaId })
  const empresa = await contexto.banco.ler<Empresa>(`orgs/${contexto.ator.orgId}/empresas/${empresaId}`)
  if (!empresa) throw recusa('Esta empresa não existe mais.')
  return empresa
}

async function enviarCertificado(envio: z.output<typeof envioDoCertificado>, contexto: Contexto) {
  // Comes before the certificate is received, so nothing is stored for a company that is gone or
  // out of reach.
  const empresa = await empresaAoAlcance(envio.empresaId, contexto)
  const { validade } = await receberCertificado(envio, contexto)
  return { certificado: { validade }, ...(usaOIntermediario(empresa) && { webhook: AVISO_NAO_CADASTRADO }) }
}

async function apagarCertificado(empresaId: string, contexto: Contexto) {
  // Called for its refusals alone; the company it returns is not needed.
  await empresaAoAlcance(empresaId, contexto)
  return retirarDaNotaFiscal(empresaId, contexto)
}

/**
 * Ties each `acao` to its reply; three of them follow the functions' own return types, so a change
 * there shows up here.
 */
export interface RespostasFiscais {
  situacaoDoProvedor: SituacaoDoProvedor
  enviarCertificado: Awaited<ReturnType<typeof enviarCertificado>>
  apagarCertificado: Awaited<ReturnType<typeof apagarCertificado>>
  guardarToken: SituacaoDoProvedor
  regerarSegredo: Awaited<ReturnType<typeof regerarSegredo>>
}

export async function agirNoFiscal(
  pedido: PedidoFiscal,
  contexto: Contexto,
): Promise<RespostasFiscais[PedidoFiscal['acao']]> {
  // Stays above the admin check because reading the status is open to other roles.
  if (pedido.acao === 'situacaoDoProvedor') return situacaoDoProvedor(contexto)
  if (!ehAdminDoFaturamento(contexto.ator) || !atorPode(contexto.ator, 'editar'))
    throw new ErroDaNuvem('permission-denied', 'Só o administrador altera o certificado e os tokens.')
  if (pedido.acao === 'enviarCertificado') return enviarCertificado(pedido, contexto)
  if (pedido.acao === 'apagarCertificado') return apagarCertificado(pedido.empresaId, contexto)
  // Stays below the certificate actions: an admin limited to some companies may still handle the
  // certificates of those.
  if (!cuidaDoIntermediario(contexto.ator))
    throw new ErroDaNuvem('permission-denied', 'O token vale para todas as empresas: só o altera quem cuida de todas.')
  switch (pedido.acao) {
    case 'guardarToken':
      return guardarToken(pedido.token, contexto)
    case 'regerarSegredo':
      return regerarSegredo(contexto)
  }
}
