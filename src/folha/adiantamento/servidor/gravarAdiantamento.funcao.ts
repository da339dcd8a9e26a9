/*
 * Closes or reopens the salary advance of a month and company as one server function. Both actions
 * pass the company limit check and then, inside one transaction, the check that the month's
 * payroll is not closed; after that they branch on whether the stored advance currently counts as
 * closed. Closing builds the plan again on the server and goes through only if its total equals
 * the one the user saw, while reopening just stamps the stored header. Either way the audit entry
 * is made with the same transaction, and the caller gets back the total.
 */
import { caminhoDaColecao } from '@nuvem/comum/caminhos'
import type { PartesDe } from '@nuvem/comum/colecoes'
import { recusa } from '@nuvem/comum/erros'
import type { Transacao } from '@nuvem/servidor/banco'
import { type Contexto, funcao } from '@nuvem/servidor/funcoes/funcao'
import { gravarComLinhas, lerComLinhas } from '@nuvem/servidor/linhas'
import { z } from 'zod'
import type { Ferias } from '@/afastamentos/tipos'
import { noContratoDoMes } from '@/cadastro/contrato/noContratoDoMes'
import type { ParametrosDoDp } from '@/cadastro/parametros'
import type { Empresa, Funcionario } from '@/cadastro/tipos'
import { ehMes } from '@/data/calendario/dias'
import { agoraEmISO } from '@/data/calendario/fuso'
import { diaBr, mesBr, quantidadeComNome } from '@/data/calendario/textos'
import { anotarAcaoNaTrilha } from '@/data/servidor/trilha'
import { umIdOuVazio } from '@/data/servidor/umId'
import { formatarCentavos } from '@/data/texto/dinheiro'
import type { EscalaZerada } from '@/escalas/tipos'
import { conferirLimites } from '@/sessao/servidor/limites'
import { comAsLinhas, filtrosDasRescisoes, type RegistroDe } from '../../calculo/registrosDaFolha'
import { fechaAFolha } from '../../direitos'
import { MINIMO_LETRAS_DO_MOTIVO } from '../../fechamento/reabertura'
import { recusarOTotal } from '../../fechamento/servidor/quemMudouDeEmpresa'
import { folhaFechadaVigente } from '../../folhaFechada'
import { lerFechamentos } from '../../lancamentos/servidor/lerFechamentos'
import { COLECAO_RESCISOES, type Rescisao } from '../../rescisao/rescisaoConfirmada'
import {
  ADIANTAMENTO_COM_LINHAS,
  type CabecalhoDoAdiantamento,
  idDoAdiantamento,
  textoDaFolhaJaFechada,
} from '../adiantamentoGuardado'
import { adiantamentoReabertoDepoisDePago, primeiroDiaDoAdiantamento } from '../adiantamentosPagos'
import { planoDaEmpresa } from '../planoDaEmpresa'
import { montarAdiantamentoFechado } from '../planoDoAdiantamento'

/**
 * empresaId may be empty, for an advance that belongs to no single company. The people in it are
 * then checked one by one, since there is no company to check.
 */
const doMes = z.object({ competencia: z.string().refine(ehMes), empresaId: umIdOuVazio })
const fechamento = doMes.extend({
  acao: z.literal('fechar'),
  dataPagamento: z.string(),
  totalVistoCentavos: z.number(),
  escolhidos: z.array(z.string().max(200)).max(20_000).nullish(),
})
const reabertura = doMes.extend({ acao: z.literal('reabrir'), motivo: z.string().max(2_000) })

const { colecao } = ADIANTAMENTO_COM_LINHAS

/**
 * What both actions hand to the common ending: the total goes to the caller, the sentence goes to
 * the audit trail.
 */
interface Feito {
  totalCentavos: number
  resumo: string
}

async function fechar(t: Transacao, pedido: z.output<typeof fechamento>, contexto: Contexto): Promise<Feito> {
  const { banco, ator } = contexto
  const de = (nome: string) => caminhoDaColecao(ator.orgId, nome)
  // Fetches the month's records of every company, not only the requested one, because the plan has
  // to know who was already paid elsewhere.
  const gravados = <T>(nome: string) => t.buscar<T>(de(nome), { filtros: [['competencia', '==', pedido.competencia]] })
  const fichas = await banco.buscar<Funcionario>(de('funcionarios'))
  const adiantamentos = comAsLinhas(
    await gravados<RegistroDe['adiantamentos']>(colecao),
    await gravados<RegistroDe['linhasDosAdiantamentos']>(ADIANTAMENTO_COM_LINHAS.linhas),
  )
  // Employees enter the plan with their contract as it stood in the month, not as it is today. The
  // date filters drop leave that ended before the month began: for 2026-03, leave ending on
  // 2026-02-28 stays out and leave ending on 2026-03-20 comes in.
  const plano = planoDaEmpresa(pedido, {
    adiantamentos,
    empresas: await banco.buscar<Empresa>(de('empresas')),
    funcionarios: fichas.map(ficha => noContratoDoMes(ficha, pedido.competencia)),
    rescisoes: await t.buscar<Rescisao>(de(COLECAO_RESCISOES), {
      filtros: filtrosDasRescisoes(pedido.competencia, pedido.competencia),
    }),
    zeradas: await banco.buscar<EscalaZerada>(de('escalas_zeradas'), {
      filtros: [['fimBusca', '>=', `${pedido.competencia}-01`]],
    }),
    ferias: await banco.buscar<Ferias>(de('ferias'), { filtros: [['fim', '>=', `${pedido.competencia}-01`]] }),
    config: await banco.ler<ParametrosDoDp>(`${de('config')}/dp`),
  })
  const { corpo, erro } = montarAdiantamentoFechado({ ...pedido, plano, quem: ator.nome, agoraISO: agoraEmISO() })
  if (!corpo) throw recusa(erro)
  // With a company given, the check in executar has already covered it. Without one, the user must
  // reach each person on the list.
  if (!pedido.empresaId) await conferirLimites(contexto, { pessoa: corpo.linhas.map(linha => linha.funcionarioId) })
  // The server's figure is the one stored; the client's only serves for comparison. If the plan
  // gives 160_000 and the user saw 80_000, the closing stops before anything is written.
  const { totalCentavos } = corpo
  const total = formatarCentavos(totalCentavos)
  const pessoas = quantidadeComNome(corpo.linhas.length, 'pessoa', 'pessoas')
  // A página de quem só cuida de uma empresa não sabe quem já o recebeu da anterior, nem vê a ficha de quem saiu desta.
  if (totalCentavos !== pedido.totalVistoCentavos)
    recusarOTotal(
      `O total mudou enquanto você conferia: agora é ${total}. Confira a lista e feche de novo.`,
      { fichas, pagamentos: adiantamentos, empresaId: pedido.empresaId, mes: pedido.competencia, ator },
      { visto: totalCentavos, texto: `${pessoas}, ${total}` },
    )
  // If a record is found here it has been reopened, since executar refuses to close one that still
  // counts as closed.
  const anterior = adiantamentos.find(({ empresaId }) => empresaId === pedido.empresaId)
  // Keeps the first payment day when money had already gone out before the reopening. With no
  // earlier record, or one not reopened after payment, the value is undefined or false, and
  // spreading it below adds no field.
  const pagoDesde = anterior &&
    adiantamentoReabertoDepoisDePago(anterior) && { pagoDesde: primeiroDiaDoAdiantamento(anterior) }
  // The id depends on the request alone, so closing again writes over the reopened record instead
  // of adding a second one.
  await gravarComLinhas(t, ator.orgId, ADIANTAMENTO_COM_LINHAS, idDoAdiantamento(pedido), { ...corpo, ...pagoDesde })
  return { totalCentavos, resumo: `Fechou o adiantamento: ${pessoas}, ${total}, pago em ${diaBr(corpo.dataPagamento)}` }
}

/**
 * Touches only the header. The stored lines stay as they were, so a later closing can still see
 * who received what.
 */
function reabrir(t: Transacao, caminho: string, fechado: CabecalhoDoAdiantamento, motivo: string, quem: string): Feito {
  // Trimming comes before the length test, so spaces cannot make up the minimum. The schema lets
  // 2_000 characters in, but 500 are kept, and the audit sentence uses the same shortened text.
  const motivoReabertura = motivo.trim().slice(0, 500)
  if (motivoReabertura.length < MINIMO_LETRAS_DO_MOTIVO)
    throw recusa(`Escreva o motivo da reabertura (pelo menos ${MINIMO_LETRAS_DO_MOTIVO} letras).`)
  t.atualizar(caminho, {
    reabertoEm: agoraEmISO(),
    reabertoPor: quem || 'DP',
    motivoReabertura,
  } satisfies PartesDe<'adiantamentos_fechados'>)
  const { totalCentavos } = fechado
  return { totalCentavos, resumo: `Reabriu o adiantamento de ${formatarCentavos(totalCentavos)}: ${motivoReabertura}` }
}

export default funcao({
  entrada: z.discriminatedUnion('acao', [fechamento, reabertura]),
  quem: fechaAFolha,
  async executar(pedido, contexto) {
    const { banco, ator } = contexto
    const { competencia, empresaId } = pedido
    // Needs only the request, so it runs before a transaction is opened.
    await conferirLimites(contexto, { empresa: empresaId })
    const docId = idDoAdiantamento(pedido)
    const caminho = `${caminhoDaColecao(ator.orgId, colecao)}/${docId}`

    return banco.transacao(async t => {
      // Applies to both actions: a closed payroll has already discounted this advance, and
      // changing it now would leave the two in disagreement.
      if (folhaFechadaVigente(await lerFechamentos(t, ator.orgId, [competencia], [empresaId]), competencia, empresaId))
        throw recusa(textoDaFolhaJaFechada(competencia))
      const gravado = await t.ler<CabecalhoDoAdiantamento>(caminho)
      // A reopened record is treated like an absent one: it can be closed but not reopened again.
      const fechado = gravado?.reabertoEm ? null : gravado
      let feito: Feito
      if (pedido.acao === 'fechar') {
        if (fechado)
          throw recusa(`Este adiantamento já foi fechado por ${fechado.fechadoPor}. Para mudar, reabra com o motivo.`)
        feito = await fechar(t, pedido, contexto)
      } else {
        if (!fechado) throw recusa('Este adiantamento não está fechado.')
        // An advance without a company has no owner to check, so its lines are read to find the
        // people it paid. With a company, pagos stays null and no list of people is passed.
        const pagos = empresaId ? null : await lerComLinhas(t, ator.orgId, ADIANTAMENTO_COM_LINHAS, docId)
        await conferirLimites(contexto, { pessoa: pagos?.linhas.map(({ funcionarioId }) => funcionarioId) })
        feito = reabrir(t, caminho, fechado, pedido.motivo, ator.nome)
      }
      // Uses the same transaction as the change, so a refused or failed action leaves no audit
      // entry behind.
      anotarAcaoNaTrilha(t, ator, { colecao, docId, alvo: mesBr(competencia), resumo: feito.resumo })
      return { totalCentavos: feito.totalCentavos }
    })
  },
})
