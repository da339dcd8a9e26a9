/*
 * Saves or cancels a complementary payroll, which pays differences for a month already closed.
 * Saving recalculates the lines on the server, compares them with what the page showed, then
 * writes the payroll, its expenses, the reminders and the audit trail in one transaction.
 * Cancelling marks the payroll and its expenses the same way. Any refusal is thrown, so a
 * half-finished operation isn't kept, and both actions answer with the payroll's number.
 */
import { ErroDaNuvem, recusa } from '@nuvem/comum/erros'
import { type Contexto, funcao } from '@nuvem/servidor/funcoes/funcao'
import { gravarComLinhas, lerComLinhas } from '@nuvem/servidor/linhas'
import { z } from 'zod'
import { ehDiaIso, ehMes } from '@/data/calendario/dias'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { mesBr } from '@/data/calendario/textos'
import type { Ler } from '@/data/leituras/colecoes'
import { leitorDeUmaVez } from '@/data/servidor/leitorDoAmbiente'
import { anotarAcaoNaTrilha } from '@/data/servidor/trilha'
import { umId } from '@/data/servidor/umId'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { emFatias } from '@/data/trabalho/emFatias'
import { atorPode } from '@/sessao/permissoes/ator'
import { conferirLimites } from '@/sessao/servidor/limites'
import type { ContextoDaFolha } from '../../calculo/contexto'
import { lerMesDaFolha } from '../../calculo/servidor/mesDaFolha'
import { fechaAFolha } from '../../direitos'
import { FOLHA_COM_LINHAS, type FolhaFechada, partesDoIdDaFolha } from '../../folhaFechada'
import type { Montagem } from '../../montagem'
import { opcaoDaComplementarLigada } from '../../parametros/mesJaPago'
import type { Acerto } from '../acertos'
import {
  COMPLEMENTAR_COM_LINHAS,
  cancelarFolhaComplementar,
  idDaComplementar,
  montarFolhaComplementar,
  proximoNumeroDaComplementar,
} from '../folhaComplementar'
import { lerComplementares, lerPagamentos } from '../lerPagamentos'
import { type CandidataDaComplementar, linhaComplementarDaPessoa } from '../linhaComplementarDaPessoa'
import { diferencasDaLinha } from '../mudancasDepoisDoPagamento'
import type { CabecalhoDaComplementar } from '../tipos'
import { lerAcertos } from './conferirDiferencas'
import { cancelarOCusto, lancarOCusto } from './custoDaComplementar'
import { lembrarDoQueFicou } from './deixarRecado'

const motivo = z.string().max(500)
/**
 * What the page showed for one person, in cents. refazerAsLinhas uses the two amounts only to
 * compare them with the server's own.
 */
const vista = z.object({
  funcionarioId: umId,
  comAfastamento: z.boolean(),
  brutoCentavos: z.int(),
  liquidoCentavos: z.int(),
})

/**
 * The closing id must contain a valid month, since gravar takes both the month and the company
 * from its parts.
 */
const entrada = z.discriminatedUnion('acao', [
  z.object({
    acao: z.literal('gravar'),
    fechamentoId: umId.refine(fechamento => ehMes(partesDoIdDaFolha(fechamento).competencia)),
    pagamentoEm: z.string().refine(ehDiaIso, 'Diga o dia do pagamento.'),
    motivo,
    pessoas: z.array(vista).max(20_000),
  }),
  z.object({ acao: z.literal('cancelar'), id: umId, motivo }),
])

type Pedido<Acao> = Extract<z.output<typeof entrada>, { acao: Acao }>

/**
 * Unwraps a Montagem: a null corpo becomes an exception, which inside a transaction also discards
 * the writes made so far.
 */
function aceito<T>({ corpo, erro }: Montagem<T>): T {
  if (corpo === null) throw recusa(erro ?? '')
  return corpo
}

const naTrilha = ({ numero, competencia }: Omit<CabecalhoDaComplementar, 'id'>, docId: string, resumo: string) => ({
  colecao: COMPLEMENTAR_COM_LINHAS.colecao,
  docId,
  alvo: `Complementar nº ${numero} de ${mesBr(competencia)}`,
  resumo,
})

interface Conferencia {
  contexto: ContextoDaFolha
  fechada: FolhaFechada
  acertos: ReadonlyMap<string, Acerto[]>
  ler: Ler
  podeAfastamento: boolean
}

/** As linhas saem da conta do servidor; as da página só dizem o que quem grava viu. */
async function refazerAsLinhas({ pessoas, pagamentoEm }: Pedido<'gravar'>, conferencia: Conferencia) {
  const { contexto, fechada, acertos, ler, podeAfastamento } = conferencia
  // Other payments are looked up for the month in which the money goes out, not the month being
  // corrected: a pagamentoEm of 2026-06-20 gives 2026-06.
  const pagamentos = await lerPagamentos(ler, pagamentoEm.slice(0, 7), contexto.fechadas)
  const comAfastamento = new Set(pessoas.flatMap(pessoa => (pessoa.comAfastamento ? pessoa.funcionarioId : [])))
  const preparo = { contexto, fechada, pagamentoEm, acertos, pagamentos, podeAfastamento, comAfastamento }
  const vistas = new Map(pessoas.map(pessoa => [pessoa.funcionarioId, pessoa]))
  // Starts from the lines of the closing, so a person sent by the page who isn't in it produces no
  // candidate; the count further down catches that.
  const candidatas = await emFatias(
    fechada.linhas.filter(({ funcionarioId }) => vistas.has(funcionarioId)),
    paga =>
      linhaComplementarDaPessoa(diferencasDaLinha(contexto, fechada, paga, acertos.get(paga.funcionarioId)), preparo),
  )
  // A person left without a line compares undefined with the amount seen and so counts as changed.
  // Gross and net must both match to the cent.
  const mudaram = candidatas.filter(({ d, linha }) => {
    const vista = vistas.get(d.funcionarioId)
    return linha?.brutoCentavos !== vista?.brutoCentavos || linha?.liquidoCentavos !== vista?.liquidoCentavos
  })
  // vistas is keyed by person, so a person repeated in the request isn't counted twice here.
  if (candidatas.length < vistas.size) throw recusa('Não está no fechamento desta empresa.')
  if (mudaram.length) {
    // Names at most three people: with five changed, the message lists three and adds "e mais 2".
    const nomes = mudaram.slice(0, 3).map(({ d }) => d.funcionarioNome)
    const outros = mudaram.length > 3 ? ` e mais ${mudaram.length - 3}` : ''
    throw new ErroDaNuvem(
      'aborted',
      `A conta de ${nomes.join(', ')}${outros} mudou; confira os valores e grave de novo`,
    )
  }
  return candidatas
}

/** O que é contra a pessoa, e o afastamento que ninguém incluiu. */
const deixouAlgo = ({ d, linha }: CandidataDaComplementar): boolean =>
  !!linha && (linha.verbas.length < d.propostas.length || d.outras.some(({ porDecidir }) => porDecidir))

/**
 * Limits and the calculation context are read before the transaction. The closing, the earlier
 * settlements and the numbering are read inside it, so that a rerun sees what a competing save has
 * just committed.
 */
async function gravar(pedido: Pedido<'gravar'>, { banco, ator }: Contexto): Promise<number> {
  const { fechamentoId } = pedido
  const mes = partesDoIdDaFolha(fechamentoId)
  await conferirLimites({ banco, ator }, { empresa: mes.empresaId, pessoa: pedido.pessoas.map(p => p.funcionarioId) })
  const contexto = await lerMesDaFolha(banco, ator.orgId, { ...mes, hoje: hoje() })
  const opcao = opcaoDaComplementarLigada(contexto.config.folhaComplementar)
  const podeAfastamento = atorPode(ator, 'folhaRefazerAfastamento')

  return banco.transacao(async t => {
    const ler = leitorDeUmaVez(t, ator.orgId)
    const fechada = await lerComLinhas(t, ator.orgId, FOLHA_COM_LINHAS, fechamentoId)
    const complementares = await lerComplementares(ler, ['competencia', '==', mes.competencia])
    // The payment must fall in a later month than the one corrected: for 2026-05, 2026-05-31
    // doesn't qualify and 2026-06-01 does. When a condition fails, no line is calculated, and the
    // refusal is left to montarFolhaComplementar.
    const vale = opcao && fechada && !fechada.reabertaEm && pedido.pagamentoEm.slice(0, 7) > mes.competencia
    const acertos = await lerAcertos(t, ator.orgId, mes.competencia)
    const candidatas = vale ? await refazerAsLinhas(pedido, { contexto, fechada, acertos, ler, podeAfastamento }) : []
    const linhas = candidatas.flatMap(({ linha }) => linha ?? [])
    const numero = proximoNumeroDaComplementar(complementares, fechamentoId)
    const corpo = aceito(
      montarFolhaComplementar({
        ...pedido,
        opcao,
        fechamento: fechada,
        numero,
        linhas,
        quem: ator,
        agora: agoraEmISO(),
      }),
    )
    const id = idDaComplementar(fechamentoId, numero)
    await gravarComLinhas(t, ator.orgId, COMPLEMENTAR_COM_LINHAS, id, corpo)
    // A refusal from accounts payable throws here, which also drops the payroll written just
    // above.
    await lancarOCusto(t, ator, { ...corpo, id }, fechada!)
    // The reminder is dated one millisecond after criadaEm, so it stays later than the settlement
    // that would otherwise silence it.
    for (const { d } of candidatas.filter(deixouAlgo))
      lembrarDoQueFicou(t, ator.orgId, {
        competencia: mes.competencia,
        funcionarioId: d.funcionarioId,
        acertadoEm: corpo.criadaEm,
      })
    const resumo = `gravada: ${linhas.length} pessoa(s), ${formatarCentavos(corpo.totalLiquidoCentavos)} líquido. Motivo: ${corpo.motivo}`
    anotarAcaoNaTrilha(t, ator, naTrilha(corpo, id, resumo))
    return numero
  })
}

const cancelar = ({ id, motivo }: Pedido<'cancelar'>, { banco, ator }: Contexto): Promise<number> =>
  banco.transacao(async t => {
    const caminho = `orgs/${ator.orgId}/${COMPLEMENTAR_COM_LINHAS.colecao}/${id}`
    // Has to be read before the limits are checked, because the company or the people to check
    // come from the payroll itself.
    const complementar = await lerComLinhas(t, ator.orgId, COMPLEMENTAR_COM_LINHAS, id)
    if (!complementar) throw new ErroDaNuvem('not-found', 'Complementar não encontrada.')
    const { empresaId, linhas } = complementar
    // A que é de todas as empresas só se sabe de quem é pelas pessoas.
    const dela = empresaId ? { empresa: empresaId } : { pessoa: linhas.map(({ funcionarioId }) => funcionarioId) }
    await conferirLimites({ banco, ator }, dela)
    t.atualizar(caminho, aceito(cancelarFolhaComplementar(complementar, motivo, ator, agoraEmISO())))
    // If an expense can't be cancelled, for instance because it was already paid, this throws and
    // the payroll stays as it was.
    await cancelarOCusto(t, ator, id, motivo.trim())
    anotarAcaoNaTrilha(t, ator, naTrilha(complementar, id, `cancelada. Motivo: ${motivo.trim()}`))
    return complementar.numero
  })

/** Grava ou cancela uma folha complementar, e responde com o número dela. */
export default funcao({
  entrada,
  quem: fechaAFolha,
  executar: (pedido, contexto): Promise<number> =>
    pedido.acao === 'gravar' ? gravar(pedido, contexto) : cancelar(pedido, contexto),
})
