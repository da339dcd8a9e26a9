/*
 * Turns a closed payroll month into S-1200, S-1210 and, where owed, S-1280 drafts. The period is
 * read once and a plan is made from it; remunerations are stored before payments, because what a
 * payment waits for is worked out from the S-1200 events just created. A last step withdraws
 * drafts that no longer belong and stores the complement. Each save yields a Resultado, from which
 * the counts, the held-back totals and the returned pendencies are drawn.
 */
import { setImmediate as darAVez } from 'node:timers/promises'
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { contaNoMes } from '@/cadastro/esocial/competencia'
import { type PendenciaDoEvento, RecusaDoEsocial } from '@/cadastro/esocial/pendencia'
import { acaoDoEsocial } from '@/cadastro/esocial/servidor/acao'
import { SITUACOES_PARADAS } from '@/cadastro/esocial/situacoes'
import { agoraEmISO } from '@/data/calendario/fuso'
import { type MesaDoEsocial, naMesa } from '../../eventos/servidor/mesa'
import { guardarRascunho, type RascunhoGuardado, retirarEvento } from '../../eventos/servidor/rascunhos'
import { NO_FECHAMENTO } from '../demonstrativos'
import { type EntradaDoComplemento, percentuaisDevidos } from '../montarPeriodicos'
import { type DadosDoPeriodo, folhaEstaFechada, nomeDoPeriodo } from '../periodo'
import {
  type Espera,
  esperaPelasRubricas,
  esperaPelosDemonstrativos,
  planoDoPeriodo,
  semRepetir,
} from '../planoDoPeriodo'
import { fatoDaProposta, ficaComOContador, impede, type Proposta } from '../proposta'
import { atualizarCompetencia } from './atualizarCompetencia'
import { eventosDaEmpresa, type Periodo } from './lerPeriodo'
import {
  abrirPeriodo,
  EM_ABERTO,
  exigirSituacao,
  lerPeriodoFechado,
  pedidoDoPeriodo,
  rascunhoDoPeriodo,
} from './pedidoDoPeriodo'
import { avisoDeQuemTrabalhouPorDiaria } from './quemTrabalhouPorDiaria'

/**
 * Size of each batch: 250 proposals go through three naMesa calls, of 100, 100 and 50.
 */
const POR_TRANSACAO = 100
const PENDENCIAS_NA_RESPOSTA = 200

/**
 * Without guardado, no draft was stored. Both fields can be filled at once, when the pendencies
 * are mere warnings.
 */
type Resultado = { guardado?: RascunhoGuardado; pendencias: PendenciaDoEvento[] }

/**
 * Handles one proposal and turns an expected refusal into pendencies, so one person's problem does
 * not stop the rest of the batch.
 */
async function guardarProposta(
  mesa: MesaDoEsocial,
  empresaId: string,
  proposta: Proposta,
  { dependeDe, faltas }: Espera,
): Promise<Resultado> {
  const { codigo, pendencias: daFolha, ...rascunho } = proposta
  const pendencias = [...daFolha, ...faltas]
  // One blocking item, from the payroll or from what the event waits for, is enough to leave the
  // draft unwritten.
  if (pendencias.some(impede)) return { pendencias }
  try {
    const guardado = await guardarRascunho(mesa, codigo, empresaId, {
      ...rascunho,
      dependeDe,
      fato: fatoDaProposta(proposta),
    })
    // With the earlier event still on its way, the outcome is reported without guardado and with a
    // blocking pendency: novos skips it and impedidos counts it.
    if (guardado.desfecho !== 'a_caminho') return { guardado, pendencias }
    const oQueFalta = `${proposta.rotulo}: o ${codigo} anterior está a caminho do governo. Espere a resposta e gere de novo.`
    return { pendencias: [...pendencias, { chave: `${codigo}.a_caminho`, gravidade: 'impede', oQueFalta }] }
  } catch (erro) {
    // Any other error goes up and interrupts the generation; only a refusal is the person's own
    // matter.
    if (!(erro instanceof RecusaDoEsocial)) throw erro
    return {
      pendencias: erro.pendencias.map(falta => ({ ...falta, oQueFalta: `${proposta.rotulo}: ${falta.oQueFalta}` })),
    }
  }
}

async function guardarPropostas<P extends Proposta>(
  contexto: Contexto,
  periodo: Periodo,
  propostas: readonly P[],
  esperaDe: (proposta: P) => Espera,
) {
  const resultados: Resultado[] = []
  for (let inicio = 0; inicio < propostas.length; inicio += POR_TRANSACAO) {
    const daFatia = await naMesa(contexto, async mesa => {
      // Checked again in each batch, because the period may have left the open situation since the
      // previous one.
      await exigirSituacao(mesa, periodo, EM_ABERTO)
      // Created inside the callback and added to resultados only after naMesa finishes, so a batch
      // that fails or has its callback run again is not counted twice.
      const feitos: Resultado[] = []
      for (const proposta of propostas.slice(inicio, inicio + POR_TRANSACAO))
        feitos.push(await guardarProposta(mesa, periodo.empresa.id, proposta, esperaDe(proposta)))
      return feitos
    })
    resultados.push(...daFatia)
    await darAVez()
  }
  return resultados
}

/** O rascunho de quem saiu da folha, ou passou ao contador, não fica esperando aprovação. */
async function retirarOsQueSobraram(
  mesa: MesaDoEsocial,
  { eventos, perApur }: DadosDoPeriodo,
  propostas: readonly Proposta[],
) {
  // The key joins code and person, since the same person may have both an S-1200 and an S-1210
  // planned.
  const previstos = new Map(propostas.map(uma => [`${uma.codigo} ${uma.referencia.funcionarioId}`, uma]))
  for (const { id, codigo, competencia, referencia } of eventos) {
    if (competencia !== perApur || !['S-1200', 'S-1210'].includes(codigo)) continue
    const prevista = previstos.get(`${codigo} ${referencia?.funcionarioId}`)
    if (prevista && !ficaComOContador(prevista)) continue
    const motivo = prevista
      ? `Como a folha está agora, o ${codigo} desta pessoa fica com o contador.`
      : 'A pessoa não está mais na folha deste período.'
    // The list in dados was read before the drafts were stored, so the event is read again and
    // judged by its present situation.
    const evento = (await mesa.evento(id))!
    // An event outside the stopped situations, or marked emDuvida, is left as it is.
    if (SITUACOES_PARADAS.includes(evento.situacao) && !evento.emDuvida)
      await retirarEvento(mesa, evento, 'cancelado', motivo)
  }
}

async function guardarComplemento(
  mesa: MesaDoEsocial,
  { empresa, perApur, eventos }: DadosDoPeriodo,
  dados: Omit<EntradaDoComplemento, 'perApur'> = {},
): Promise<Resultado> {
  const devidos = percentuaisDevidos(empresa)
  if (!devidos.length) return { pendencias: [] }
  // One S-1280 serves the whole CNPJ. If another company's already counts in the month, this one
  // gets a warning and creates no second event.
  const deOutro = eventos.find(um => um.codigo === 'S-1280' && um.empresaId !== empresa.id && contaNoMes(um))
  if (deOutro) {
    const { nome } = await mesa.empresa(deOutro.empresaId!)
    const oQueFalta = `O S-1280 de ${nomeDoPeriodo(perApur)} é um só para o CNPJ, e já saiu por ${nome}: os percentuais que valem são os de lá.`
    return { pendencias: [{ chave: 'S-1280.de_outro', gravidade: 'atencao', onde: NO_FECHAMENTO, oQueFalta }] }
  }
  // Compared with undefined because 0 is a valid percentage: { percRedContrib: 0 } passes when
  // that is the only field owed.
  if (devidos.some(campo => dados[campo] === undefined))
    return {
      pendencias: [
        {
          chave: 'S-1280.percentuais',
          gravidade: 'impede',
          onde: NO_FECHAMENTO,
          oQueFalta: 'Esta empresa deve o S-1280: informe os percentuais do período ao gerar.',
        },
      ],
    }
  // Only the owed fields are copied; a percentage sent in excess does not reach the event.
  const entrada = { perApur, ...Object.fromEntries(devidos.map(campo => [campo, dados[campo]])) }
  return { guardado: await guardarRascunho(mesa, 'S-1280', empresa.id, rascunhoDoPeriodo(entrada)), pendencias: [] }
}

/**
 * Only created or updated drafts count, so generating again with nothing changed gives zero.
 */
const novos = (resultados: readonly Resultado[]) =>
  resultados.flatMap(({ guardado }) =>
    guardado && ['criado', 'atualizado'].includes(guardado.desfecho) ? guardado.evento : [],
  )

/**
 * Counts results, not pendencies: one event with three blocking items adds 1.
 */
const impedidos = (resultados: readonly Resultado[]) =>
  resultados.filter(({ pendencias }) => pendencias.some(impede)).length

const percentual = z.number().min(0).max(100)

export default acaoDoEsocial({
  entrada: pedidoDoPeriodo.extend({
    percentuais: z
      .object({ percRedContrib: percentual, fatorMes: percentual, fator13: percentual })
      .partial()
      .optional(),
  }),
  async executar(pedido, contexto) {
    const periodo = await abrirPeriodo(contexto, pedido, 'S-1200', EM_ABERTO)
    // Taken before the read, so the time handed to atualizarCompetencia is never later than the
    // data it goes with.
    const em = agoraEmISO()
    const dados = await lerPeriodoFechado(periodo)
    const nome = nomeDoPeriodo(periodo.perApur)
    if (!folhaEstaFechada(dados)) throw new RecusaDoEsocial(`Feche primeiro a folha de ${nome}.`)
    await darAVez()
    const plano = planoDoPeriodo(dados)
    await darAVez()

    const dosS1010 = await eventosDaEmpresa(periodo, ['codigo', '==', 'S-1010'])
    const remuneracoes = await guardarPropostas(
      contexto,
      periodo,
      plano.remuneracoes,
      esperaPelasRubricas(dados, dosS1010, periodo.ambiente),
    )
    // dados.eventos predates the S-1200 drafts just stored, so they are appended here; without
    // them the payments would not see the remunerations they wait for.
    const declarados = esperaPelosDemonstrativos([...dados.eventos, ...novos(remuneracoes)])
    const pagamentos = await guardarPropostas(contexto, periodo, plano.pagamentos, declarados)
    const complemento = await naMesa(contexto, async mesa => {
      await retirarOsQueSobraram(mesa, dados, [...plano.remuneracoes, ...plano.pagamentos])
      mesa.anotar(
        'gerarMes',
        periodo.empresa.id,
        `${nome}: ${novos(remuneracoes).length} S-1200 e ${novos(pagamentos).length} S-1210`,
      )
      return guardarComplemento(mesa, dados, pedido.percentuais)
    })
    // Written even when zero, which is how a count from an earlier generation gets cleared.
    const retidos = { 'S-1200': impedidos(remuneracoes), 'S-1210': impedidos(pagamentos) }
    await atualizarCompetencia(periodo, { dados, em, retidos })

    const todos = [...remuneracoes, ...pagamentos, complemento]
    // Here the count covers this company alone; the closing asks for the whole CNPJ.
    const porDiaria = await avisoDeQuemTrabalhouPorDiaria(periodo, [periodo.empresa.id])
    // The counts come from the full results; only the pendency list is cut.
    return {
      remuneracoes: novos(remuneracoes).length,
      pagamentos: novos(pagamentos).length,
      retificacoes: novos(todos).filter(({ operacao }) => operacao === 'retificacao').length,
      impedidos: impedidos(todos),
      pendencias: semRepetir([...porDiaria, ...plano.avisos, ...todos.flatMap(({ pendencias }) => pendencias)]).slice(
        0,
        PENDENCIAS_NA_RESPOSTA,
      ),
    }
  },
})
