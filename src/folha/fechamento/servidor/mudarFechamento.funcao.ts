/*
 * Changes a payroll month that has already been closed: reopening it, reopening one person,
 * closing that person again, or setting the payment day. A request is validated and checked
 * against the limits, then handled in a single transaction. Closing a person recalculates their
 * line and rewrites the stored month itself, while the other actions return a header patch and a
 * trail summary that the handler writes. A refusal thrown along the way leaves the transaction
 * without effect, and the stored header is read again for the answer.
 */
import { caminhoDaColecao } from '@nuvem/comum/caminhos'
import { recusa, recusarSe } from '@nuvem/comum/erros'
import type { Transacao } from '@nuvem/servidor/banco'
import { type Contexto, funcao } from '@nuvem/servidor/funcoes/funcao'
import { gravarComLinhas, lerComLinhas } from '@nuvem/servidor/linhas'
import { z } from 'zod'
import type { Ferias } from '@/afastamentos/tipos'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { atorPode } from '@/sessao/permissoes/ator'
import { conferirLimites } from '@/sessao/servidor/limites'
import { calcularMesDeUmaVez } from '../../calculo/calcularMes'
import { somasFecham } from '../../calculo/resultado'
import { lerMesDaFolha } from '../../calculo/servidor/mesDaFolha'
import { mudancaDeAfastamento } from '../../diferencas/mudancaDeAfastamento'
import { lerAcertos, lerFechamentosDosAcertos } from '../../diferencas/servidor/conferirDiferencas'
import { fechaAFolha } from '../../direitos'
import {
  type CabecalhoDaFolha,
  FOLHA_COM_LINHAS,
  type FolhaFechada,
  type LinhaDaFolhaFechada,
  linhaDaPessoa,
  partesDoIdDaFolha,
  pessoaReabertaNaFolha,
} from '../../folhaFechada'
import type { Montagem } from '../../montagem'
import { informarDiaDoPagamento, primeiroDiaDaFolha, validarDiaDaDiferenca } from '../diaDoPagamento'
import { comTotais, montarFolhaFechada } from '../montarFolhaFechada'
import { type DiferencaPorPagar, diferencaPorPagar } from '../partesDoPagamento'
import { assinaturaDaLinha, linhaDaPessoaReaberta, linhaSemOMes } from '../planoDoFechamento'
import {
  comODiaCorrigido,
  fecharDeNovoPessoa,
  oQueJaSePagouAPessoa,
  PESSOA_FORA_DA_CONTA,
  PESSOA_NAO_REABERTA,
  reabrirFolha,
  reabrirPessoaNaFolha,
  versaoDaPessoaAntesDeFechar,
} from '../reabertura'
import {
  SEM_PERMISSAO_DO_AFASTAMENTO,
  travaDeReabrirQuemRecebeuAsHoras,
  travaDeReabrirQuemRecebeuDeVolta,
} from '../travasDoFechamento'
import { anotarNoMes, guardarVersao, quemAssina, vigiarOMes } from './guardar'
import { exigirQueAsViu, mudaramDeEmpresa, ressalvaDeQuemMudou } from './quemMudouDeEmpresa'
import { ressalvasDoServidor } from './ressalvasDoServidor'

/**
 * Accepts a year and month, optionally followed by two underscores and a suffix: "2024-05" and
 * "2024-05__matriz" pass, "2024-13" does not. Slashes are excluded, so the id stays a single
 * segment when it is joined into a document path.
 */
const id = z.string().regex(/^\d{4}-(0[1-9]|1[0-2])(__[\w-]{1,200})?$/)
const funcionarioId = z.string().max(200)
const texto = z.string().max(2_000)

const entrada = z.discriminatedUnion('acao', [
  z.object({ id, acao: z.literal('reabrir'), motivo: texto }),
  z.object({ id, acao: z.literal('reabrirPessoa'), funcionarioId, motivo: texto }),
  z.object({
    id,
    acao: z.literal('fecharPessoa'),
    funcionarioId,
    /** Vazia, de quem não vê a ficha: já está noutra empresa. */
    assinatura: texto,
    ressalvas: z.array(z.string()).max(10).default([]),
    diaDaDiferenca: texto.optional(),
  }),
  z.object({ id, acao: z.literal('pagamento'), dia: texto }),
])

/**
 * The output type is taken after defaults are applied, so ressalvas is an array even when the
 * request omits it.
 */
type Pedido = z.output<typeof entrada>
type FecharPessoa = Extract<Pedido, { acao: 'fecharPessoa' }>

const caminhoDaFolha = (ambiente: string, id: string) => `${caminhoDaColecao(ambiente, FOLHA_COM_LINHAS.colecao)}/${id}`

/**
 * Turns a returned error into a thrown refusal, so callers can use the body directly. The cast is
 * needed because the destructured corpo is not narrowed by the check on erro.
 */
function aceito<T>({ corpo, erro }: Montagem<T>): T {
  if (erro !== null) throw recusa(erro)
  return corpo as T
}

/** O que muda no cabeçalho, e como a trilha o conta. */
async function mudanca(
  t: Transacao,
  pedido: Exclude<Pedido, FecharPessoa>,
  { ator }: Contexto,
): Promise<[object, string]> {
  const quem = quemAssina(ator)
  const agora = agoraEmISO()
  if (pedido.acao === 'reabrirPessoa') {
    // The lines are loaded along with the header because the check on hours received needs this
    // person's own line.
    const folha = await lerComLinhas(t, ator.orgId, FOLHA_COM_LINHAS, pedido.id)
    const acertos = await lerAcertos(t, ator.orgId, partesDoIdDaFolha(pedido.id).competencia)
    const dela = acertos.get(pedido.funcionarioId)
    // Both checks below share this one set of closings and this one date, so they judge the same
    // state.
    const oQueFechou = { fechadas: await lerFechamentosDosAcertos(t, ator.orgId, dela), hoje: hoje() }
    recusarSe(travaDeReabrirQuemRecebeuDeVolta(dela, oQueFechou.fechadas, oQueFechou.hoje))
    const ferias = await t.buscar<Ferias>(caminhoDaColecao(ator.orgId, 'ferias'), {
      filtros: [['funcionarioId', '==', pedido.funcionarioId]],
    })
    recusarSe(travaDeReabrirQuemRecebeuAsHoras(dela, linhaDaPessoa(folha, pedido.funcionarioId), ferias, oQueFechou))
    const corpo = aceito(reabrirPessoaNaFolha(folha, pedido.funcionarioId, pedido.motivo, quem, agora))
    return [corpo, `Reaberta só para ${corpo.ultimaReaberturaPessoal?.nome}`]
  }
  // The two remaining actions start from the header alone; the lines are loaded further down only
  // if the payment day has to be corrected in them.
  const cabecalho = await t.ler<CabecalhoDaFolha>(caminhoDaFolha(ator.orgId, pedido.id))
  if (pedido.acao === 'reabrir') return [aceito(reabrirFolha(cabecalho, pedido.motivo, quem, agora)), 'Reaberta']
  const corpo = aceito(informarDiaDoPagamento(cabecalho, pedido.dia, quem, agora))
  // Only a month with a personal reopening or a pagaDesde has its lines rewritten with the
  // corrected day. For any other month the header patch is enough.
  const fechouDeNovo = cabecalho?.ultimaReaberturaPessoal || cabecalho?.pagaDesde
  const inteira = fechouDeNovo && (await lerComLinhas(t, ator.orgId, FOLHA_COM_LINHAS, pedido.id))
  if (inteira && corpo.pagamentoEm) {
    // The id is taken out before the month is written back, as it is passed separately. The
    // handler still applies the returned patch after this write.
    const { id: _, ...folha } = inteira
    const corrigida = { ...folha, ...comTotais(comODiaCorrigido(inteira, corpo.pagamentoEm)) }
    await gravarComLinhas(t, ator.orgId, FOLHA_COM_LINHAS, pedido.id, corrigida)
  }
  return [corpo, `Pagamento em ${diaBr(corpo.pagamentoEm)}`]
}

/** Nulo quando não há mais que pagar, ou ela recebe com os outros. */
function diaDaDiferenca(folha: FolhaFechada, paga: LinhaDaFolhaFechada, centavos: number, digitado?: string) {
  // With no difference left to pay, or no payment day on the month, the result is null before the
  // typed day is even validated.
  const falta = diferencaPorPagar(centavos, oQueJaSePagouAPessoa(folha, paga))
  if (!falta || !folha.pagamentoEm) return null
  const { iso, erro } = validarDiaDaDiferenca(digitado, folha.pagamentoEm, hoje())
  // An empty day without an error message is refused too. The refusal carries the amount and the
  // original payment day, so the caller has what it needs to ask for the date.
  if (erro || !iso)
    throw recusa(erro ?? 'Diga o dia em que se paga a diferença.', {
      diferenca: { centavos: falta, pagoEm: folha.pagamentoEm } satisfies DiferencaPorPagar,
    })
  return iso
}

/**
 * Checks everything before writing anything: the person must be reopened, the new calculation must
 * succeed and add up, and the user must have seen the result and its caveats. Only then are the
 * old version, the new month and the trail entry written, in that order.
 */
async function fecharPessoa(t: Transacao, pedido: FecharPessoa, { banco, ator }: Contexto) {
  const { id, funcionarioId } = pedido
  const ambiente = ator.orgId
  const { competencia, empresaId } = partesDoIdDaFolha(id)
  // lerMesDaFolha is given banco, not t, so these reads through the transaction are what make it
  // run again when the month's records change.
  await vigiarOMes(t, ambiente, competencia)
  const contexto = await lerMesDaFolha(banco, ambiente, { competencia, empresaId, hoje: hoje() })
  const folha = contexto.fechadasDoMes.find(fechada => fechada.id === id)
  const paga = linhaDaPessoa(folha, funcionarioId)
  if (!folha || !paga || !pessoaReabertaNaFolha(folha, funcionarioId)) throw recusa(PESSOA_NAO_REABERTA)

  // Narrowing the staff to one record keeps everybody else out of the calculation, so falhas[0]
  // below speaks of this person.
  const funcionarios = contexto.funcionarios.filter(ficha => ficha.id === funcionarioId)
  const { pessoas, saidas, falhas } = calcularMesDeUmaVez({ ...contexto, funcionarios })
  if (falhas[0]) throw recusa(`Não dá para fechar: ${falhas[0].motivo}.`)
  const quem = quemAssina(ator)
  const agora = agoraEmISO()
  // Quem saiu no mês depois de pago por ele fica com os dias até a saída: o termo não os paga de novo.
  const naConta = [...pessoas, ...saidas].map(pessoa => linhaDaPessoaReaberta(contexto, pessoa, paga))
  const semOMes = linhaSemOMes(contexto, paga)
  // Goes through the same assembly as a whole month, but with one person's lines. If the
  // calculation yields nobody, the semOMes line takes their place; if that is missing too, the
  // list is empty and the check on nova refuses.
  const soDela = montarFolhaFechada({
    competencia,
    empresaId,
    fechadaPor: quem,
    fechadaEm: agora,
    pagamentoEm: folha.pagamentoEm,
    linhas: naConta.length || !semOMes ? naConta : [semOMes],
  })
  // Built from the month as it was read, before the new line goes in, so the copy holds what was
  // paid. Without it the closing stops, since the old line would be overwritten with nothing kept.
  const versao = versaoDaPessoaAntesDeFechar(folha, id, funcionarioId, quem, agora)
  if (!versao) throw recusa('Não achei a linha paga desta pessoa para guardar — nada foi mudado.')
  const [nova] = soDela.linhas
  if (!nova) throw recusa(PESSOA_FORA_DA_CONTA)
  if (!somasFecham(nova.r)) throw recusa(`Não dá para fechar: as somas de ${nova.funcionarioNome} não batem.`)
  // A regra da empresa já não a segura: reaberta só ela, não há como a deixar de fora.
  recusarSe(
    !!mudancaDeAfastamento(paga.r, nova.r) &&
      !atorPode(ator, 'folhaRefazerAfastamento') &&
      `${nova.funcionarioNome}: o afastamento mudou depois do pagamento, e ${SEM_PERMISSAO_DO_AFASTAMENTO}.`,
  )
  // A matching signature means the user saw this very line. If it differs, the closing goes on
  // only when mudaramDeEmpresa returns someone, and that becomes a caveat below; otherwise the
  // user is told to look again.
  const semAVer = assinaturaDaLinha(nova) === pedido.assinatura ? [] : mudaramDeEmpresa(contexto, [nova], ator)
  if (assinaturaDaLinha(nova) !== pedido.assinatura && !semAVer.length)
    throw recusa(`A conta de ${nova.funcionarioNome} mudou desde que você a viu. Confira e feche de novo.`)
  const dia = diaDaDiferenca(folha, paga, nova.r.liquido, pedido.diaDaDiferenca)
  const ressalvas = [
    ...ressalvaDeQuemMudou(semAVer),
    ...(await ressalvasDoServidor(banco, ambiente, contexto, [...pessoas, ...saidas])),
  ]
  // Compares the caveats worked out now with those the request says were seen, ahead of any write.
  exigirQueAsViu(ressalvas, pedido.ressalvas)
  const dias = { diferencaEm: dia, diaProvavel: primeiroDiaDaFolha(contexto.config, folha) }
  const corpo = aceito(fecharDeNovoPessoa(folha, { ...soDela, ressalvas }, funcionarioId, dias))

  // Fields in corpo win over the stored ones because they are spread last; whatever it does not
  // mention is carried over unchanged.
  const { id: _, ...guardada } = folha
  await guardarVersao(t, ambiente, versao)
  await gravarComLinhas(t, ambiente, FOLHA_COM_LINHAS, id, { ...guardada, ...corpo })
  anotarNoMes(t, ator, id, `Fechada de novo só para ${nova.funcionarioNome}`)
}

/** Reabre o mês ou uma pessoa, fecha de novo essa pessoa, ou informa o dia do pagamento. Responde o cabeçalho. */
export default funcao({
  entrada,
  quem: fechaAFolha,
  async executar(pedido, contexto) {
    const { banco, ator } = contexto
    const caminho = caminhoDaFolha(ator.orgId, pedido.id)
    const todas = async () => (await banco.buscar(caminhoDaColecao(ator.orgId, 'empresas'))).map(empresa => empresa.id)
    // An id that names no company covers them all, so the limits are checked against every company
    // id. Wrapping that search in a function means it runs only in this case.
    await conferirLimites(contexto, { empresa: partesDoIdDaFolha(pedido.id).empresaId ?? (await todas()) })
    await banco.transacao(async t => {
      // Returns early because fecharPessoa writes the month and its trail entry itself; the patch
      // and note below serve the other three actions.
      if (pedido.acao === 'fecharPessoa') return fecharPessoa(t, pedido, contexto)
      const [corpo, resumo] = await mudanca(t, pedido, contexto)
      t.atualizar(caminho, corpo)
      anotarNoMes(t, ator, pedido.id, resumo)
    })
    // Read after the transaction ends, so the answer is the full stored header and not just the
    // patch.
    return banco.ler<CabecalhoDaFolha>(caminho)
  },
})
