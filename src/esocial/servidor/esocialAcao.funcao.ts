/*
 * Takes an action name with its input, runs the matching .acao.ts module and turns expected
 * refusals into an ordinary answer with ok false. Access is decided in two steps:
 * acompanhaOEsocial opens this function, then the action's own quem must also agree. Errors
 * outside the known refusals go on to the caller.
 */
import { ErroDaNuvem } from '@nuvem/comum/erros'
import { type Acao, despachante, pedidoDeAcao } from '@nuvem/servidor/funcoes/acao'
import { type Contexto, funcao } from '@nuvem/servidor/funcoes/funcao'
import { acompanhaOEsocial, cuidaDoEsocial } from '@/cadastro/esocial/direitos'
import { type PendenciaDoEvento, RecusaDoEsocial } from '@/cadastro/esocial/pendencia'
import type { RegraDaAcao } from '@/cadastro/esocial/servidor/acao'
import { conferirLimites } from '@/sessao/servidor/limites'

// Lançado, um "not-found" pareceria à página o serviço fora do ar.
const SAO_RECUSAS = ['not-found', 'already-exists', 'failed-precondition', 'invalid-argument']

type Resposta = { ok: true } | { ok: false; motivo: string; pendencias: PendenciaDoEvento[] }

const despachar = despachante({
  arquivos: import.meta.glob<{ default: Acao & RegraDaAcao }>('/src/{afastamentos,convencoes,esocial}/**/*.acao.ts'),
  desconhecida: acao => `O eSocial não conhece a ação "${acao}".`,
  quem({ quem = cuidaDoEsocial }, { ator }: Contexto) {
    if (!quem(ator)) throw new ErroDaNuvem('permission-denied', 'Seu acesso não permite esta ação no eSocial.')
  },
  async preparar(contexto, dados) {
    // Both ids are optional here. An action that receives another id, such as loteId, has to call
    // conferirLimites itself once it knows the company.
    const { empresaId, funcionarioId } = dados as { empresaId?: string; funcionarioId?: string }
    await conferirLimites(contexto, { empresa: empresaId, pessoa: funcionarioId })
    return contexto
  },
})

export default funcao({
  entrada: pedidoDeAcao,
  quem: acompanhaOEsocial,
  async executar(pedido, contexto): Promise<Resposta> {
    try {
      // ok comes last, so a field of that name in an action's result cannot replace it.
      return { ...(await despachar(pedido, contexto)), ok: true }
    } catch (erro) {
      if (erro instanceof RecusaDoEsocial) return { ok: false, motivo: erro.message, pendencias: erro.pendencias }
      if (erro instanceof ErroDaNuvem && SAO_RECUSAS.includes(erro.code))
        return { ok: false, motivo: erro.message, pendencias: [] }
      // A permission-denied from quem ends up here, since SAO_RECUSAS does not list it.
      throw erro
    }
  },
})
