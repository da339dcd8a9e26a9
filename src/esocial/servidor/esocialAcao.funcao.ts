import { ErroDaNuvem } from '@nuvem/comum/erros'
import { type Contexto, funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { conferirLimites } from '@/sessao/servidor/limites'
import { acompanhaOEsocial } from '../direitos'
import { type PendenciaDoEvento, RecusaDoEsocial } from '../pendencia'
import type { AcaoDoEsocial } from './acao'

const ACOES = new Map(
  Object.entries(import.meta.glob<AcaoDoEsocial>('/src/*/**/*.acao.ts', { import: 'default' })).map(
    ([caminho, carregar]) => [caminho.replace(/^.*\/|\.acao\.ts$/g, ''), carregar],
  ),
)

// Lançado, um "not-found" pareceria à página o serviço fora do ar.
const SAO_RECUSAS = ['not-found', 'already-exists', 'failed-precondition', 'invalid-argument']

type Resposta = { ok: true } | { ok: false; motivo: string; pendencias: PendenciaDoEvento[] }

async function despachar(pedido: { acao: string }, contexto: Contexto): Promise<object> {
  const acao = await ACOES.get(pedido.acao)?.()
  if (!acao) throw new RecusaDoEsocial(`O eSocial não conhece a ação "${pedido.acao}".`)
  if (!acao.quem(contexto.ator))
    throw new ErroDaNuvem('permission-denied', 'Seu acesso não permite esta ação no eSocial.')
  const { data, error } = acao.entrada.safeParse(pedido)
  if (error)
    throw new RecusaDoEsocial(`O pedido veio incompleto ou fora do formato (${error.issues[0]?.path.join('.')}).`)
  const { empresaId, funcionarioId } = data as { empresaId?: string; funcionarioId?: string }
  await conferirLimites(contexto, { empresa: empresaId, pessoa: funcionarioId })
  return acao.executar(data as never, contexto)
}

export default funcao({
  entrada: z.looseObject({ acao: z.string().max(60) }),
  quem: acompanhaOEsocial,
  async executar(pedido, contexto): Promise<Resposta> {
    try {
      return { ...(await despachar(pedido, contexto)), ok: true }
    } catch (erro) {
      if (erro instanceof RecusaDoEsocial) return { ok: false, motivo: erro.message, pendencias: erro.pendencias }
      if (erro instanceof ErroDaNuvem && SAO_RECUSAS.includes(erro.code))
        return { ok: false, motivo: erro.message, pendencias: [] }
      throw erro
    }
  },
})
