import { dataDaSaida, estaAtiva } from '@/cadastro/situacaoDaPessoa'
import { type Dia, proximaCompetencia } from '@/data/calendario/dias'
import { periodoDeApuracao } from '@/data/calendario/periodoDeApuracao'
import { agruparPor } from '@/data/empresa/agruparPor'
import { calcularFolhaDaPessoa } from '../calculo/calcularFolhaDaPessoa'
import { type ContextoDaFolha, fechamentoGuardado } from '../calculo/contexto'
import { calcularPessoaDaPrevia, comSalarioPago, type PessoaDaPrevia } from '../calculo/pessoaDaPrevia'
import { custamOMesmo } from '../contas/custoDaLinhaDaFolha'
import {
  type CorpoDaFolha,
  type FolhaFechada,
  idDaFolhaFechada,
  type LinhaDaFolhaFechada,
  type RessalvaDaFolha,
} from '../folhaFechada'
import { mesmosSalarios } from '../salario/salarioDaCompetencia'
import { primeiroDiaDaFolha } from './diaDoPagamento'
import { reabertoDepoisDe } from './escolhaDaReaberta'
import { comTotais, type LinhaAFechar, montarFolhaFechada } from './montarFolhaFechada'
import { type LinhaReaberta, oQueSePagouAntes, pagaAteODia, recebidoPelasDuas } from './partesDoPagamento'
import { limparReaberturaAoFechar, manterLinhasPagas } from './reabertura'

const MAXIMO_DO_MOTIVO_ANTECIPADO = 500

const oQueSePagou = ({ config }: ContextoDaFolha, folha: FolhaFechada, { r }: LinhaDaFolhaFechada): LinhaReaberta => ({
  centavos: r.liquido,
  dia: folha.pagamentoEm,
  diaProvavel: primeiroDiaDaFolha(config, folha),
  reabertaEm: folha.reabertaEm,
  pagoAntes: r.pagoAntes,
  diferencaEm: r.diferencaEm,
})

/** Uma por pessoa: das duas fichas que se juntaram com o mês reaberto, a linha maior, com o que se recebeu pelas duas. */
function linhasPagas(contexto: ContextoDaFolha, anterior: FolhaFechada | null): Map<string, LinhaDaFolhaFechada> {
  const porPessoa = agruparPor(anterior?.linhas ?? [], ({ funcionarioId }) => funcionarioId)
  return new Map(
    [...porPessoa].map(([id, linhas]) => {
      if (linhas.length === 1) return [id, linhas[0]!]
      const maior = linhas.reduce((a, b) => (b.r.liquido > a.r.liquido ? b : a))
      // Fechada sem o dia, o dinheiro saiu na mesma, no da empresa ou no da lei.
      const dia = anterior!.pagamentoEm ?? primeiroDiaDaFolha(contexto.config, anterior!)
      const pagoAntes = recebidoPelasDuas(
        linhas.map(linha => ({ ...oQueSePagou(contexto, anterior!, linha), dia })),
      ).map(parte => (anterior!.pagamentoEm || parte.em !== dia ? parte : { ...parte, diaSuposto: true as const }))
      const { diferencaEm: _, ...r } = maior.r
      return [id, { ...maior, r: { ...r, ...(pagoAntes.length > 0 && { pagoAntes }) } }]
    }),
  )
}

/** O que fechar este mês quer dizer: a página, o servidor e a demonstração partem do mesmo plano. */
export function planoDoFechamento(contexto: ContextoDaFolha, pessoasEscolhidas?: readonly string[] | null) {
  const { competencia, empresaId, hoje, fechadas, fechadasDoMes } = contexto
  const id = idDaFolhaFechada(competencia, empresaId)
  const anterior = fechadasDoMes.find(folha => folha.id === id) ?? null
  const periodo = periodoDeApuracao(competencia, hoje)
  // Os dias depois de um corte são do mês seguinte: fechar de novo com outro corte os pagaria duas vezes.
  const corteGuardado = fechamentoGuardado(fechadas, competencia, empresaId)?.apuradoAte
  return {
    id,
    anterior,
    periodo,
    contexto,
    apuradoAte: corteGuardado ?? (periodo.apuradoAte < `${competencia}-31` ? periodo.apuradoAte : null),
    cortaAgora: !corteGuardado && periodo.tipo === 'antecipado',
    pagas: linhasPagas(contexto, anterior),
    escolhidos: anterior?.reabertaEm && pessoasEscolhidas ? new Set(pessoasEscolhidas) : null,
  }
}

export type PlanoDoFechamento = ReturnType<typeof planoDoFechamento>

/** Quem já tem este mês pago na folha fechada de outra empresa, e qual. */
export const pagasPorOutraEmpresa = ({ id, contexto }: PlanoDoFechamento): Map<string, string | null> =>
  new Map(
    contexto.fechadasDoMes
      .filter(folha => folha.id !== id && !folha.reabertaEm)
      .flatMap(({ linhas, empresaId }) => linhas.map(linha => [linha.funcionarioId, empresaId] as const)),
  )

export const comoLinha = (pessoa: PessoaDaPrevia): LinhaAFechar => ({
  ...pessoa,
  funcionarioId: pessoa.func.id,
  funcionarioNome: pessoa.func.nome,
  diasDeFalta: pessoa.apuracao.diasDeFalta,
})

/** A conta de agora com os salários com que a linha foi paga: um aumento posterior não entra pela correção. */
export function refazerLinhaPaga(contexto: ContextoDaFolha, pessoa: PessoaDaPrevia, paga: LinhaDaFolhaFechada) {
  const { salarioContratualCentavos: salario, salariosDoMes: salarios } = paga
  const naoMudou = salarios
    ? mesmosSalarios(salarios, pessoa.salariosDoMes)
    : salario === pessoa.salarioContratualCentavos
  if (!salario || naoMudou) return comoLinha(pessoa)
  return comoLinha(calcularPessoaDaPrevia(contexto, comSalarioPago(pessoa.func, salario, salarios)))
}

export function linhaAFechar(plano: PlanoDoFechamento, pessoa: PessoaDaPrevia): LinhaAFechar {
  const { cortaAgora, apuradoAte, escolhidos, pagas } = plano
  const contexto = cortaAgora ? { ...plano.contexto, apuradoAte } : plano.contexto
  const noCorte = cortaAgora ? calcularPessoaDaPrevia(contexto, pessoa.func) : pessoa
  const paga = escolhidos?.has(pessoa.func.id) && pagas.get(pessoa.func.id)
  return paga ? refazerLinhaPaga(contexto, noCorte, paga) : comoLinha(noCorte)
}

export const folhaReabertaDepoisDePaga = ({ config }: ContextoDaFolha, folha: FolhaFechada): boolean =>
  reabertoDepoisDe(primeiroDiaDaFolha(config, folha), folha.reabertaEm)

/** Quem se registrou depois de o mês se pagar: reaberto e fechado de novo, passa a constar como quem já o recebeu. */
export function porPagarNaReaberta(contexto: ContextoDaFolha, pessoas: readonly PessoaDaPrevia[]): PessoaDaPrevia[] {
  const { competencia, empresaId, fechadasDoMes } = contexto
  const desta = fechadasDoMes.find(({ id }) => id === idDaFolhaFechada(competencia, empresaId))
  if (!desta || !folhaReabertaDepoisDePaga(contexto, desta)) return []
  const receberam = new Set(fechadasDoMes.flatMap(({ linhas }) => linhas.map(({ funcionarioId }) => funcionarioId)))
  return pessoas.filter(({ func, r }) => r.liquido > 0 && !receberam.has(func.id))
}

/** Quem já teve o dinheiro deste mês de outra empresa, que depois o reabriu: fechada antes, a folha dela fica com ele. */
export const pagasNaReabertaDeOutra = ({ id, contexto, pagas }: PlanoDoFechamento): Set<string> =>
  new Set(
    contexto.fechadasDoMes
      // A folha de todas não é a de outra: com uma empresa só, é a dela.
      .filter(
        folha => folha.id !== id && folha.empresaId && contexto.empresaId && folhaReabertaDepoisDePaga(contexto, folha),
      )
      .flatMap(({ linhas }) => linhas.flatMap(linha => (pagas.has(linha.funcionarioId) ? [] : linha.funcionarioId))),
  )

/** De quem recebeu e afinal não tem nada deste mês, como quem só entrou depois: a linha ainda vai dizer o que se pagou. */
function emZeros(contexto: ContextoDaFolha, { diasDeFalta: _, ...paga }: LinhaDaFolhaFechada): LinhaDaFolhaFechada {
  const { competencia, config, baseLegal, empresaId, encargosDe } = contexto
  const porEntrar = {
    id: paga.funcionarioId,
    nome: paga.funcionarioNome,
    admissao: `${proximaCompetencia(competencia)}-01`,
  }
  const mes = { competencia, encargos: encargosDe(empresaId), postoRisco: null }
  return { ...paga, faltas: 0, r: calcularFolhaDaPessoa(porEntrar, config, mes, baseLegal), memoria: [] }
}

/** Quem não saiu neste mês, mas antes, ou depois: fora da conta dele, é que afinal não tem nada a receber por ele. */
function quemNaoSaiuNele({ competencia, funcionarios }: ContextoDaFolha): Set<string> {
  return new Set(
    funcionarios.flatMap(ficha => {
      const saida = dataDaSaida(ficha)
      return (saida ? !saida.startsWith(competencia) : estaAtiva(ficha)) ? ficha.id : []
    }),
  )
}

/** Quem esta folha pagou e hoje não está na conta do mês, sem ter saído nele. */
export function quemAfinalNaoTemOMes(
  { pagas, contexto }: PlanoDoFechamento,
  naConta: ReadonlySet<string>,
): LinhaDaFolhaFechada[] {
  const semOMes = quemNaoSaiuNele(contexto)
  return [...pagas.values()].filter(({ funcionarioId: id }) => semOMes.has(id) && !naConta.has(id))
}

/**
 * Quem saiu do mês reaberto, ou da empresa, fica com a linha enquanto só ela o paga: o termo confirmado contou com ela, ou, sem
 * termo, o dinheiro já tinha saído. O termo que pagou ele mesmo os dias tira a linha, ou pagavam-se duas vezes.
 */
function linhasQueContinuam(plano: PlanoDoFechamento, naConta: ReadonlySet<string>): LinhaDaFolhaFechada[] {
  const { anterior, pagas, contexto, escolhidos } = plano
  if (!anterior) return []
  // Transferida com o mês reaberto, a pessoa passou para a folha da outra: a linha antiga a pagaria de novo.
  const naOutra = pagasPorOutraEmpresa(plano)
  const jaSePagou = folhaReabertaDepoisDePaga(contexto, anterior)
  const semOMes = quemNaoSaiuNele(contexto)
  return [...pagas.values()].flatMap(linha => {
    const { funcionarioId } = linha
    if (naOutra.has(funcionarioId)) return []
    const termo = contexto.rescisoes
      .get(funcionarioId)
      ?.find(({ dtDeslig }) => dtDeslig.startsWith(contexto.competencia))
    if (termo) return termo.origem.calculo.variaveisDoMes ? [] : linha
    if (escolhidos && !escolhidos.has(funcionarioId)) return linha
    if (!jaSePagou || naConta.has(funcionarioId)) return []
    return semOMes.has(funcionarioId) ? emZeros(contexto, linha) : linha
  })
}

/** Já sem ninguém na conta do mês, a folha que se reabriu ainda tem de dizer o que pagou. */
export const soFaltaDizerOQueSePagou = (contexto: ContextoDaFolha): boolean =>
  linhasQueContinuam(planoDoFechamento(contexto), new Set()).length > 0

function comOQueSePagouAntes(
  linha: LinhaDaFolhaFechada,
  { contexto, anterior, pagas }: PlanoDoFechamento,
  novoDia: Dia | null,
): LinhaDaFolhaFechada {
  const paga = pagas.get(linha.funcionarioId)?.r
  if (!anterior || !paga) return linha
  // Ficou como estava, e já diz o dia de cada parte: a que falta pagar não muda por se refazer a conta dos outros.
  if (linha.r === paga && paga.diferencaEm) return linha
  const antes = oQueSePagouAntes(novoDia, oQueSePagou(contexto, anterior, { ...linha, r: paga }), linha.r.liquido)
  const { pagoAntes: _, diferencaEm: __, ...r } = linha.r
  return antes.pagoAntes || linha.r.pagoAntes ? { ...linha, r: { ...r, ...antes } } : linha
}

interface AtoDeFechar {
  por: string
  em: string
  pagamentoEm?: Dia | null
  ressalvas?: readonly RessalvaDaFolha[]
  motivoAntecipado?: string | null
}

/** O fechamento inteiro, como fica guardado. */
export function corpoDoFechamento(
  plano: PlanoDoFechamento,
  linhas: readonly LinhaAFechar[],
  ato: AtoDeFechar,
): CorpoDaFolha {
  const { anterior, escolhidos, apuradoAte, periodo, contexto } = plano
  const { por, em, ressalvas, pagamentoEm } = ato
  const { competencia, empresaId } = contexto
  const novo = montarFolhaFechada({
    competencia,
    empresaId,
    fechadaPor: por,
    fechadaEm: em,
    pagamentoEm,
    linhas,
    ressalvas,
  })
  const motivo = periodo.tipo === 'antecipado' && ato.motivoAntecipado?.trim().slice(0, MAXIMO_DO_MOTIVO_ANTECIPADO)
  const { id: _, linhasGuardadas: __, ...guardado } = anterior ?? {}
  const naConta = new Set(novo.linhas.map(({ funcionarioId }) => funcionarioId))
  const daqui = anterior && { ...anterior, linhas: linhasQueContinuam(plano, naConta) }
  const pagaDesde =
    anterior && folhaReabertaDepoisDePaga(contexto, anterior) && primeiroDiaDaFolha(contexto.config, anterior)
  const fechada = limparReaberturaAoFechar(manterLinhasPagas(novo, daqui, escolhidos ?? naConta), anterior)
  const custaOMesmo = anterior && custamOMesmo(anterior.linhas, fechada.linhas)
  return {
    ...guardado,
    ...fechada,
    ...comTotais(fechada.linhas.map(linha => comOQueSePagouAntes(linha, plano, novo.pagamentoEm))),
    ...(pagaDesde && { pagaDesde }),
    ...(pagaDesde && novo.pagamentoEm && { pagaAte: pagaAteODia(novo.pagamentoEm, anterior) }),
    custaDesde: custaOMesmo ? (anterior.custaDesde ?? anterior.fechadaEm) : em,
    apuradoAte,
    antecipada: motivo ? { motivo, por, em } : (anterior?.antecipada ?? null),
  }
}

type Conta = Pick<LinhaAFechar, 'faltas' | 'r'>

/** Os números que quem fecha viu: se os do servidor forem outros, o mês não fecha. */
export const assinaturaDaLinha = ({ faltas, r }: Conta): string =>
  [
    faltas,
    r.salarioBase,
    r.proventos,
    r.inss,
    r.irrf,
    r.descontos,
    r.liquido,
    r.descontoAdiado,
    r.custoTotal,
    r.maternidade?.centavos,
  ].join()

export const assinaturaDasLinhas = (linhas: readonly LinhaAFechar[]): Record<string, string> =>
  Object.fromEntries(linhas.map(linha => [linha.funcionarioId, assinaturaDaLinha(linha)]))

/** A linha nova de quem foi reaberto sozinho: nos postos em que foi pago e com o salário de então. */
export function linhaDaPessoaReaberta(contexto: ContextoDaFolha, pessoa: PessoaDaPrevia, paga: LinhaDaFolhaFechada) {
  const { postoId, postoNome, postos } = paga
  return { ...refazerLinhaPaga(contexto, pessoa, paga), postoId, postoNome, postos }
}

/** A linha nova de quem se reabriu sozinho e hoje não está na conta do mês; nula, se saiu nele, ou já não é desta empresa. */
export const linhaSemOMes = (contexto: ContextoDaFolha, paga: LinhaDaFolhaFechada): LinhaDaFolhaFechada | null =>
  quemNaoSaiuNele(contexto).has(paga.funcionarioId) ? emZeros(contexto, paga) : null
