/*
 * Carries out a decision on a purchase or a payment inside one transaction: it reads the record,
 * checks reach, judges by today's rules, then writes the record, the trail and the history
 * together. The actor is judged in their own right first and, failing that, in place of someone
 * they substitute today. `fonte` supplies what differs between the two kinds. The approvals box is
 * only read here, for the date the request entered the queue.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { ErroDaNuvem, recusa } from '@nuvem/comum/erros'
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { hoje } from '@/data/calendario/fuso'
import { anotarNaTrilha } from '@/data/servidor/trilha'
import { MAXIMO_DA_RECUSA, validarMotivoDaRecusa } from '@/data/texto/motivoDaRecusa'
import { type Ator, temPapel } from '@/sessao/permissoes/ator'
import { EQUIPE } from '@/sessao/permissoes/conjuntos'
import { idNaCaixa, PEDIDO_MUDOU, type PedidoNaCaixa } from '../caixa/caixa'
import { comoAprovador, nomeDeQuemDecide } from '../decidirAprovacao'
import { novaDecisao } from '../historico/novaDecisao'
import { lerEquipe } from './equipe'
import { alcanca, descreverPedido, type Registro } from './fonte'
import type { FonteComAlcada } from './fontesComAlcada'

/**
 * Trimming comes before the length limit, so outer spaces do not count. When nothing is sent, the
 * decision is an approval on channel 'nao-registrado', with no amount to compare.
 */
export const decisaoPedida = z.object({
  decisao: z.enum(['aprovar', 'recusar']).default('aprovar'),
  motivo: z.string().trim().max(MAXIMO_DA_RECUSA).default(''),
  valorVistoCentavos: z.number().optional(),
  canal: z.enum(['app', 'web-celular', 'web-computador', 'nao-registrado']).default('nao-registrado'),
})

/** Qualquer um deles pode estar no lugar de quem tem a alçada: quem responde é a regra. */
export const podeVirADecidir = (ator: Ator): boolean => temPapel(ator, ...EQUIPE, 'Suprimentos')

export const decidirPelaAlcada = <R extends Registro>(
  fonte: FonteComAlcada<R>,
  alvoId: string,
  { decisao, motivo, valorVistoCentavos, canal }: z.output<typeof decisaoPedida>,
  { banco, ator }: Contexto,
): Promise<{ primeiroNivel: boolean }> =>
  banco.transacao(async t => {
    const raiz = `orgs/${ator.orgId}`
    const dia = hoje()
    const agora = new Date()
    const recusou = decisao === 'recusar'
    // Holds the message to show, not a flag. An approval skips the check, so its reason may stay
    // blank.
    const semMotivo = recusou && validarMotivoDaRecusa(motivo)
    if (semMotivo) throw new ErroDaNuvem('invalid-argument', semMotivo)
    const caminho = `${raiz}/${fonte.colecao}/${alvoId}`
    const registro: R | null = await t.ler<R>(caminho)
    // A missing record passes here, so that the judge, which takes null, answers for it instead of
    // a misleading permission error.
    const ve = (pessoa: Ator) => !registro || alcanca(pessoa, fonte.colecao, registro)
    if (!ve(ator)) throw new ErroDaNuvem('permission-denied', 'Seu acesso não alcança esta empresa.')

    const juiz = await fonte.lerJuiz(t, ator.orgId, registro ? [registro] : [], dia)
    const equipe = await lerEquipe(t, ator.orgId, dia)
    const cobertos = [...equipe.pessoas.values()].filter(
      um => equipe.substitutos.get(um.uid)?.uid === ator.uid && ve(um),
    )
    // Own authority wins: when the actor can decide alone, `ausente` stays undefined and the
    // history names nobody replaced. When no covered person helps either, it is also undefined, so
    // the refusal below carries the actor's own reason.
    const ausente = juiz.julgar(registro, ator).ok ? undefined : cobertos.find(um => juiz.julgar(registro, ator, um).ok)
    const veredito = juiz.julgar(registro, ator, ausente)
    if (!veredito.ok) throw recusa(veredito.motivo)
    const pedido = descreverPedido(fonte, registro!, equipe)
    // Stops a decision on an amount that changed meanwhile: seen 10000, now 12000, refused. A
    // caller that sends no amount compares the current one with itself and passes.
    if ((valorVistoCentavos ?? pedido.valorCentavos) !== pedido.valorCentavos) throw recusa(PEDIDO_MUDOU)

    const quem = { porUid: ator.uid, porNome: nomeDeQuemDecide(comoAprovador(ator)) }
    const campos = recusou ? fonte.recusa({ ...quem, motivo, em: agora.toISOString() }) : veredito.patch
    // An approval with `nivel` 1 goes into the history as 'nivel1' and returns true; a refusal
    // returns false whatever the level.
    const primeiroNivel = !recusou && veredito.nivel === 1
    const naCaixa = await t.ler<PedidoNaCaixa>(`${raiz}/aprovacoes/${idNaCaixa(fonte.tipo, alvoId)}`)
    t.atualizar(caminho, { ...campos, atualizadoEm: agora })
    anotarNaTrilha(t, ator, {
      acao: 'alteracao',
      colecao: fonte.colecao,
      docId: alvoId,
      antes: { ...registro },
      depois: { ...registro, ...campos },
    })
    t.criar(
      `${raiz}/aprovacoes_decisoes/${novoId()}`,
      novaDecisao(
        { ...pedido, desde: naCaixa?.desde ?? '' },
        {
          decisao: recusou ? 'recusado' : primeiroNivel ? 'nivel1' : 'aprovado',
          ...quem,
          canal,
          motivo: motivo || null,
          ...(ausente && { noLugarDe: ausente.nome }),
        },
        agora,
      ),
    )
    return { primeiroNivel }
  })
