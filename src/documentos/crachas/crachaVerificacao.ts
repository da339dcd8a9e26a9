/*
 * Wraps the three server calls of the badges: registering an issue, confirming the printing and
 * verifying a code. Each goes through comFrase, which turns a failure into a sentence fit for the
 * screen. Registering and confirming also check the shape of the reply before handing it on.
 * Registration comes first, since its loteId is what the confirmation needs.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { SEM_REDE } from '@nuvem/cliente/http'
import type { Dia } from '@/data/calendario/dias'
import { enderecoPublicoDoSistema } from '@/sessao/ajustes'
import { lerFalha } from '@/sessao/erros/falha'

/**
 * The import appears only inside a type, so the server's code does not enter the browser bundle.
 */
const registrar = noServidor<typeof import('./servidor/registrarCrachasEmitidos.funcao')>('registrarCrachasEmitidos')
const confirmar = noServidor<typeof import('./servidor/confirmarCrachasImpressos.funcao')>('confirmarCrachasImpressos')
const verificar = noServidor<typeof import('./servidor/verificarCracha.funcao')>('verificarCracha')

const COM_FRASE_PARA_A_PESSOA = new Set([
  'invalid-argument',
  'failed-precondition',
  'permission-denied',
  'unauthenticated',
  'resource-exhausted',
  'not-found',
  'internal',
  'unavailable',
])

/** A frase do servidor como veio; sem uma, o que se estava fazendo e não deu. `acao` completa "para …". */
export function explicarFalhaDoServidor(erro: unknown, acao: string): string {
  const { codigo, frase } = lerFalha(erro)
  // A text such as 'not-found', only lowercase letters and hyphens, is a bare code and not a
  // sentence to show.
  const soUmCodigo = /^[a-z-]+$/.test(frase)
  // Sem rede, quem escreveu a frase foi a própria página, sem saber o que se fazia.
  if (frase && frase !== SEM_REDE && !soUmCodigo && COM_FRASE_PARA_A_PESSOA.has(codigo)) return frase
  if (['unavailable', 'deadline-exceeded'].includes(codigo) || globalThis.navigator?.onLine === false)
    return `Sem conexão com o servidor para ${acao}. Confira a internet e tente de novo.`
  // With acao as 'conferir o crachá', this gives "Você não tem permissão para conferir o crachá."
  if (['permission-denied', 'unauthenticated'].includes(codigo)) return `Você não tem permissão para ${acao}.`
  return `Não consegui ${acao} agora. Tente de novo em instantes.`
}

async function comFrase<R>(pedido: Promise<R>, acao: string): Promise<R> {
  try {
    return await pedido
  } catch (erro) {
    // The original error goes along as the cause, so its code is still there for diagnosis.
    throw new Error(explicarFalhaDoServidor(erro, acao), { cause: erro })
  }
}

export interface PedidoDeRegistro {
  empresaId: string
  modeloId: string
  funcionarioIds: readonly string[]
  emissaoISO: Dia
}

export interface EmissaoRegistrada {
  loteId: string
  /** Pessoa → o endereço que o QR dela leva. */
  links: Map<string, string>
}

/**
 * Accepts the reply only if it is complete, since a badge printed without its link could not be
 * verified.
 */
export function lerEmissao(resposta: unknown, ids: readonly string[], endereco: string): EmissaoRegistrada {
  const { caminhos, loteId } = (resposta ?? {}) as { caminhos?: Record<string, unknown>; loteId?: unknown }
  const links = new Map(
    ids.flatMap(id => {
      const caminho = caminhos?.[id]
      return typeof caminho === 'string' && caminho.startsWith('/cracha/') ? [[id, endereco + caminho] as const] : []
    }),
  )
  // Needs ids without repeats: the Map keeps one entry per person, so ['a', 'a'] would count as
  // one missing. registrarEmissao removes duplicates before calling.
  if (links.size < ids.length)
    throw new Error(
      `O servidor não devolveu o QR de ${ids.length - links.size} pessoa(s). Nada foi impresso — tente de novo.`,
    )
  if (typeof loteId !== 'string' || !/^[0-9a-f]{20}$/.test(loteId))
    throw new Error('O servidor não devolveu o lote da impressão. Nada foi impresso — tente de novo.')
  return { loteId, links }
}

const emCurso = new Map<string, Promise<EmissaoRegistrada>>()

/** Dois pedidos iguais ao mesmo tempo são um só: ninguém ganha dois crachás por um clique repetido. */
export function registrarEmissao(pedido: PedidoDeRegistro): Promise<EmissaoRegistrada> {
  const { empresaId, modeloId, emissaoISO } = pedido
  const funcionarioIds = [...new Set(pedido.funcionarioIds)]
  // Sorted, so the same people chosen in another order give the same key and share the request.
  const chave = JSON.stringify([empresaId, modeloId, emissaoISO, funcionarioIds.toSorted()])
  const outro = emCurso.get(chave)
  if (outro) return outro
  // The key leaves the map on success and on failure alike, so sharing lasts only while the
  // request runs and a later attempt reaches the server.
  const este = comFrase(registrar({ empresaId, modeloId, funcionarioIds, emissaoISO }), 'registrar os crachás')
    .then(resposta => lerEmissao(resposta, funcionarioIds, enderecoPublicoDoSistema()))
    .finally(() => emCurso.delete(chave))
  emCurso.set(chave, este)
  return este
}

export function lerConfirmacao(resposta: unknown): { revogados: number } {
  // A missing or null count becomes NaN and is refused below; Number(null) would give 0 and pass
  // as a confirmation.
  const revogados = Number((resposta as { revogados?: unknown } | null)?.revogados ?? Number.NaN)
  if (!Number.isFinite(revogados) || revogados < 0)
    throw new Error('O servidor não confirmou a impressão. Tente de novo — os crachás novos já valem.')
  return { revogados }
}

export const confirmarImpressao = async (loteId: string): Promise<{ revogados: number }> =>
  lerConfirmacao(await comFrase(confirmar({ loteId }), 'confirmar a impressão dos crachás'))

export const conferirCracha = (orgId: string, token: string) =>
  comFrase(verificar({ orgId, token }), 'conferir o crachá')
