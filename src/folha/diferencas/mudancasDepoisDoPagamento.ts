import { empresaNoMes } from '@/cadastro/contrato/empresaDeOrigem'
import { noContratoDoMes } from '@/cadastro/contrato/noContratoDoMes'
import { fichaNaData } from '@/cadastro/contrato/vigenciaContratual'
import type { Funcionario } from '@/cadastro/tipos'
import { ehEmpregado } from '@/cadastro/vinculo'
import { type Mes, proximaCompetencia } from '@/data/calendario/dias'
import { diaDeReferencia } from '@/data/calendario/periodoDeApuracao'
import { mesBr } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { somaDe } from '@/data/empresa/somaDe'
import { type Acompanhamento, emFatias } from '@/data/trabalho/emFatias'
import { linhaDoMes } from '../calculo/calcularMes'
import { type ContextoDaFolha, podeEstarNoutraEmpresa } from '../calculo/contexto'
import { mesDoPagamento } from '../calculo/descontos'
import { jaComplementado } from '../calculo/outrosPagamentos'
import { calcularPessoaDaPrevia, comSalarioPago, ficaSemSalario, type PessoaDaPrevia } from '../calculo/pessoaDaPrevia'
import { gratificacaoPorMes } from '../calculo/resultado'
import type { ResultadoDaFolha } from '../calculo/tipos'
import { assinaturaDaLinha } from '../fechamento/planoDoFechamento'
import {
  type CabecalhoDaFolha,
  type FolhaFechada,
  folhaFechadaVigente,
  type LinhaDaFolhaFechada,
  soDizOQueSePagou,
} from '../folhaFechada'
import { NATUREZAS_DO_LANCAMENTO } from '../lancamentos/naturezas'
import { opcaoDaComplementarLigada } from '../parametros/mesJaPago'
import type { Rescisao } from '../rescisao/rescisaoConfirmada'
import { mesmosSalarios, salarioDaCompetencia, salariosDoMes } from '../salario/salarioDaCompetencia'
import { deducoesDaFicha } from '../tabelas/deducoesDaFicha'
import { inssDoEmpregado } from '../tabelas/inss'
import { type Acerto, comoSeCancela, ultimoAcerto } from './acertos'
import { apurarCausas, deveAlgumaCausa, recebeuDiasQueAfinalSaoDela } from './causas'
import { ACERTE_O_A_MAO, comoReabrir } from './comoReabrir'
import { aindaCabeNumaComplementar, passouDoAno } from './devolucaoDoImposto'
import { type Comparacao, diferencasDaPessoa, MENOS_DO_QUE_ISTO_NAO_SE_ACERTA } from './diferencasDaPessoa'
import { irrfAMais, irrfComOsDeAgora, irrfPelaFicha } from './irrfAMais'
import { ehAFavor, ehSalario, inssDoMes } from './linhaDaComplementar'
import { leitorDeQuemJaNaoRecebe } from './ondeSePaga'
import { assinaturaDasDiferencas, fechadaEmPara, recadoEmAberto } from './recados'
import type { DiferencasDaPessoa, OutraDiferenca, PessoaComDiferencas, RecadoDoMesFechado } from './tipos'
import { tributosDeOutraTabela, tributosPagosAntesDaFolha } from './tributosDeOutraTabela'

type Refeita = {
  agora: PessoaDaPrevia | null
  /** Saiu no mês, e não foi até à saída que a folha lhe pagou. */
  saiuNele?: boolean
} & Pick<Comparacao, 'pelaVigencia'>

/** A conta de hoje; a de quem saiu no mês, só se foi com ela que a pessoa se pagou. */
function contaDeHoje(contexto: ContextoDaFolha, ficha: Funcionario, linha: LinhaDaFolhaFechada): Refeita {
  const refeita = linhaDoMes(contexto, ficha)
  if (refeita?.lista === 'falhas') throw new Error(`${linha.funcionarioNome}: ${refeita.pessoa.motivo}`)
  if (refeita?.lista === 'pessoas') return { agora: refeita.pessoa }
  if (refeita?.lista !== 'saidas') return { agora: null }
  return assinaturaDaLinha(refeita.pessoa) === assinaturaDaLinha(linha)
    ? { agora: refeita.pessoa }
    : { agora: null, saiuNele: true }
}

function refazer(contexto: ContextoDaFolha, linha: LinhaDaFolhaFechada): Refeita {
  const { competencia } = contexto
  const ficha = contexto.quadro.get(linha.funcionarioId)
  const { salarioContratualCentavos: pago, salariosDoMes: salarios } = linha
  if (!ficha) return { agora: null }
  const deHoje = contaDeHoje(contexto, pago ? comSalarioPago(ficha, pago, salarios) : ficha, linha)
  const { agora } = deHoje
  if (!agora) return deHoje
  if (!pago || (salarios && mesmosSalarios(salarios, salariosDoMes(ficha, competencia)))) return { agora }
  const { r, salarioContratualCentavos: para } = calcularPessoaDaPrevia(contexto, ficha)
  if (!para) return { agora }
  const semData = !salarioDaCompetencia(ficha, competencia).pelaVigencia
  return { agora, pelaVigencia: { r, semData, ...(para !== pago && { de: pago, para }) } }
}

/**
 * Fechada em zeros, de quem recebeu e afinal não tem nada do mês, a linha é a conta de hoje: falta só o que se recebeu. Também a de quem
 * recebeu dias que voltaram a ser dela: as horas e as faltas deles já foram nesse dinheiro, e só a folha refeita as põe na linha.
 */
function aComparar(linha: LinhaDaFolhaFechada, refeita: Refeita): Pick<Comparacao, 'agora' | 'pelaVigencia'> {
  const jaRecebeu = recebeuDiasQueAfinalSaoDela(linha, refeita.agora)
  const { saiuNele, ...deHoje } = refeita
  const naoMudou = jaRecebeu || (!deHoje.agora && !saiuNele && soDizOQueSePagou(linha))
  return naoMudou ? { agora: { r: linha.r, faltas: linha.faltas } } : deHoje
}

/** A folha contou menos dias de contrato do que afinal houve, como a de quem se deu por saído: só refeita os paga. */
function diasPorRepor(
  linha: LinhaDaFolhaFechada,
  { agora }: Refeita,
  lancados: Comparacao['lancados'],
): OutraDiferenca[] {
  if (!agora || !(agora.r.avosDeVinculo > linha.r.avosDeVinculo)) return []
  const rotulo = recebeuDiasQueAfinalSaoDela(linha, agora)
    ? 'Dias que já recebeu, e que esta folha deixou de contar: reabra só esta pessoa'
    : `Dias de contrato que esta folha não pagou — ${comoReabrir(lancados, ACERTE_O_A_MAO)}`
  return [{ rotulo, de: linha.r.liquido, para: agora.r.liquido, porDecidir: true }]
}

const retidoAParte = (
  { ponto, decimosPagos, competencia, hoje, baseLegal }: ContextoDaFolha,
  { funcionarioId, r }: LinhaDaFolhaFechada,
): OutraDiferenca[] => {
  const [ferias = [], decimo] = [ponto.ferias.get(funcionarioId), decimosPagos.get(funcionarioId)]
  return r.ferias || ferias.length || decimo
    ? tributosPagosAntesDaFolha({ r, competencia, ferias, decimo, hoje }, baseLegal)
    : []
}

/** O que se deve sem que nada tenha mudado na conta do mês. */
export function deveAParte(contexto: ContextoDaFolha, linha: LinhaDaFolhaFechada): boolean {
  const ficha = contexto.quadro.get(linha.funcionarioId)
  return (
    (!!ficha &&
      (deveAlgumaCausa({ contexto, ficha, linha, agora: null, lancados: [] }) ||
        irrfAMais(contexto, ficha, linha.r) !== 0)) ||
    decimoComOAdicional(contexto, linha, linha.r).length > 0 ||
    retidoAParte(contexto, linha).length > 0
  )
}

/** Nem a folha seguinte nem uma complementar o devolvem no ano em que se reteve. */
function impostoDeOutroAno(contexto: ContextoDaFolha, fechada: CabecalhoDaFolha, linha: LinhaDaFolhaFechada): boolean {
  const { config, hoje, quadro, empresaDe } = contexto
  const podeComplementar = opcaoDaComplementarLigada(config.folhaComplementar)
  if (podeComplementar && aindaCabeNumaComplementar(linha, fechada.competencia, hoje)) return false
  const ficha = quadro.get(linha.funcionarioId)
  const destino = mesQueRecebe(contexto, fechada, linha)
  return passouDoAno(linha, ficha && destino ? mesDoPagamento(config, empresaDe(ficha), destino) : hoje)
}

function impostoPelaFicha(contexto: ContextoDaFolha, { r, ...linha }: LinhaDaFolhaFechada) {
  const ficha = contexto.quadro.get(linha.funcionarioId)
  const imposto = ficha && irrfPelaFicha(contexto, ficha, r)
  if (!imposto) return null
  const { centavos, semData } = imposto
  const aMao =
    (semData && 'a ficha não diz desde quando; confira à mão') ||
    (centavos > r.irrf && 'retido a menos; não vira desconto: a pessoa acerta-o na declaração anual')
  return { centavos, ...(aMao && { aMao }) }
}

/** Cancelada uma complementar, a folha e as outras ficam com o INSS de faixas que já não são as delas; a que se pagar acerta-o. */
function inssDepoisDeCancelar(
  { complementaresDoMes, competencia, baseLegal }: ContextoDaFolha,
  linha: LinhaDaFolhaFechada,
  { propostas }: DiferencasDaPessoa,
  lancados: Comparacao['lancados'],
): OutraDiferenca[] {
  const { funcionarioId } = linha
  const cancelou = complementaresDoMes.some(
    ({ canceladaEm, linhas }) => canceladaEm && linhas.some(outra => outra.funcionarioId === funcionarioId),
  )
  if (!cancelou || propostas.some(proposta => ehAFavor(proposta) && ehSalario(proposta))) return []
  const inssDe = (base: number) => inssDoEmpregado(base, competencia, baseLegal)
  const inss = inssDoMes(linha, jaComplementado(complementaresDoMes, funcionarioId), inssDe)
  const [de, para] = [inss.retidoCentavos, inssDe(inss.baseCentavos)]
  const rotulo = `INSS do mês, depois de cancelada uma complementar — ${comoReabrir(lancados, 'a próxima complementar do mês acerta-o')}`
  return Math.abs(para - de) < MENOS_DO_QUE_ISTO_NAO_SE_ACERTA ? [] : [{ rotulo, de, para, porDecidir: true }]
}

/** Descontado só do líquido dos meses seguintes, o afastamento deixaria o INSS e o FGTS de um salário que não se ganhou. */
function semOQueNaoTemSalario(
  contexto: ContextoDaFolha,
  fechada: CabecalhoDaFolha,
  linha: LinhaDaFolhaFechada,
  diferencas: DiferencasDaPessoa,
): DiferencasDaPessoa {
  const ficha = contexto.quadro.get(linha.funcionarioId)
  const desconto = diferencas.propostas.find(({ natureza }) => natureza === 'afastamentoAnterior')
  // O que na mesma folha se lhe devolve, como as faltas desses dias, é salário de que descontar.
  const devolvido = somaDe(diferencas.propostas, proposta =>
    ehAFavor(proposta) && ehSalario(proposta) ? proposta.valorCentavos : 0,
  )
  if (desconto && desconto.valorCentavos <= devolvido) return diferencas
  const mes = desconto && mesQueRecebe(contexto, fechada, linha)
  if (!desconto || !ficha || !mes || !ficaSemSalario(contexto, ficha, mes)) return diferencas
  const rotulo = `${NATUREZAS_DO_LANCAMENTO.afastamentoAnterior.rotulo} — Em ${mesBr(mes)} não há salário de que descontar: reabra só esta pessoa em ${mesBr(fechada.competencia)}, e o INSS e o FGTS também se corrigem.`
  return {
    ...diferencas,
    propostas: diferencas.propostas.filter(proposta => proposta !== desconto),
    outras: [...diferencas.outras, { rotulo, de: 0, para: -desconto.valorCentavos, porDecidir: true }],
  }
}

/**
 * O 13º paga-se pela remuneração de dezembro: o adicional que só depois se soube falta nele também, ainda que a folha do mês já o
 * tenha pago. A conta de hoje traz o salário que foi pago, e o aumento propõe-se à parte.
 */
function decimoComOAdicional(
  { decimosPagos, competencia }: ContextoDaFolha,
  { funcionarioId, salarioContratualCentavos, r: paga }: LinhaDaFolhaFechada,
  agora: ResultadoDaFolha | undefined,
): OutraDiferenca[] {
  const decimo = decimosPagos.get(funcionarioId)
  const { brutoCentavos: de = 0, salarioCentavos, remuneracaoCentavos = 0, gratificacaoCentavos = 0 } = decimo ?? {}
  if (!de || !agora || !salarioContratualCentavos || !paga.remuneracaoMensal) return []
  const fechouSemAdicional = !!salarioCentavos && remuneracaoCentavos - gratificacaoCentavos === salarioCentavos
  const soNaFolha = fechouSemAdicional && agora.periculosidade + agora.insalubridade > 0
  const fixo = soNaFolha ? salarioContratualCentavos : paga.remuneracaoMensal - gratificacaoPorMes(paga)
  const pagoPor = fixo + gratificacaoCentavos
  const para = Math.round((de * agora.remuneracaoMensal) / pagoPor)
  const rotulo = `13º de ${competencia.slice(0, 4)}, com o adicional de hoje`
  return Math.abs(para - de) < MENOS_DO_QUE_ISTO_NAO_SE_ACERTA ? [] : [{ rotulo, de, para, porDecidir: true }]
}

export function diferencasDaLinha(
  contexto: ContextoDaFolha,
  fechada: CabecalhoDaFolha,
  linha: LinhaDaFolhaFechada,
  acertos: readonly Acerto[] = [],
  devolvidoNoutroMesCentavos = 0,
): PessoaComDiferencas {
  const ficha = contexto.quadro.get(linha.funcionarioId)
  const lancados = acertos
    .filter(({ vale }) => vale)
    .map(acerto => ({ ...acerto, cancelaSe: comoSeCancela(acerto, contexto.fechadas, contexto.hoje) }))
  const refeita = refazer(contexto, linha)
  const irrfAMaisCentavos = ficha ? irrfAMais(contexto, ficha, linha.r) : 0
  const pelaFicha = impostoPelaFicha(contexto, linha)
  const irrfDeOutroAno = impostoDeOutroAno(contexto, fechada, linha)
  const apuradas = diferencasDaPessoa({
    ...aComparar(linha, refeita),
    competencia: fechada.competencia,
    linha,
    lancados,
    causas: ficha ? apurarCausas({ contexto, ficha, linha, agora: refeita.agora, lancados }) : [],
    devolvidoNoutroMesCentavos,
    salarioDeHoje: !linha.salarioContratualCentavos,
    afastamento: contexto.config.refazerPorAfastamento,
    irrfAMaisCentavos,
    irrfPelaFicha: pelaFicha,
    irrfDeOutroAno,
    ...(ficha &&
      refeita.agora && {
        pensaoCentavos: deducoesDaFicha(fichaNaData(ficha, diaDeReferencia(fechada.competencia))).pensaoCentavos,
      }),
  })
  const diferencas = semOQueNaoTemSalario(contexto, fechada, linha, apuradas)
  return {
    ...diferencas,
    outras: [
      ...diferencas.outras,
      ...diasPorRepor(linha, refeita, lancados),
      ...decimoComOAdicional(contexto, linha, refeita.agora?.r),
      ...inssDepoisDeCancelar(contexto, linha, diferencas, lancados),
      ...tributosDeOutraTabela(
        {
          r: linha.r,
          competencia: fechada.competencia,
          lancados,
          irrfDeOutroAno,
          irrfJaDito: !!pelaFicha || irrfAMaisCentavos !== 0,
          irrfComOsDeAgora: () => (ficha ? irrfComOsDeAgora(contexto, ficha, linha.r) : linha.r.irrf),
        },
        contexto.baseLegal,
      ),
      ...retidoAParte(contexto, linha),
    ],
    empresaId: (ficha && contexto.empresaDe(ficha)) || fechada.empresaId || '',
    faltasComBatidas: refeita.agora?.apuracao.faltasComBatidas ?? [],
  }
}

/** Antes da admissão, ou sem ser empregada, nenhuma folha a leva. De quem saiu, responde `ondeSePaga`. */
export function temFolhaEm(guardada: Funcionario | undefined, mes: Mes): boolean {
  const ficha = guardada && noContratoDoMes(guardada, mes)
  return !ficha || (ehEmpregado(ficha) && (ficha.admissao ?? '').slice(0, 7) <= mes)
}

/** O primeiro mês aberto depois do pago, que não passa do mês que vem: na empresa em que a pessoa então está. */
export function mesQueRecebe(
  { fechadas, hoje, registros }: Pick<ContextoDaFolha, 'fechadas' | 'hoje' | 'registros'>,
  paga: CabecalhoDaFolha,
  { funcionarioId }: { funcionarioId: string },
): Mes | null {
  const ficha = registros.funcionarios.find(({ id }) => id === funcionarioId)
  const ultimo = proximaCompetencia(hoje.slice(0, 7))
  for (let mes = proximaCompetencia(paga.competencia); mes <= ultimo; mes = proximaCompetencia(mes)) {
    const empresaId = (ficha && empresaNoMes(ficha, mes)) || paga.empresaId
    if (temFolhaEm(ficha, mes) && !folhaFechadaVigente(fechadas, mes, empresaId)) return mes
  }
  return null
}

/** O mês em que entram mais, dos que há que lançar; sem nenhum, dos outros. */
function mesDaMaioria(itens: readonly PessoaComDiferencas[]): Mes | null {
  const aLancar = itens.filter(({ propostas, saiuEm }) => propostas.length && !saiuEm)
  const meses = (aLancar.length ? aLancar : itens).flatMap(({ entraEm }) => entraEm ?? []).sort()
  const [maior] = [...agruparPor(meses, mes => mes).values()].sort((a, b) => b.length - a.length)
  return maior?.[0] ?? null
}

export interface MesPago {
  contexto: ContextoDaFolha
  fechada: FolhaFechada | null
  acertos: ReadonlyMap<string, Acerto[]>
  /** O imposto que cada um já teve de volta à mão, dito de outros meses do ano. */
  devolvidos: ReadonlyMap<string, number>
  recados: readonly RecadoDoMesFechado[]
  /** As confirmadas, até à do mês que vem. */
  rescisoes: readonly Rescisao[]
  /** Aqueles cuja conta de hoje, na tela, já não é a que foi paga. */
  pendentes: ReadonlySet<string>
}

export interface MudancasDepoisDoPagamento {
  itens: PessoaComDiferencas[]
  soCadastro: number
  jaLancadas: number
  dispensadas: number
  /** O de quem não tem outro em `entraEm`. */
  destino: Mes | null
}

export async function mudancasDepoisDoPagamento(
  { contexto, fechada, acertos, devolvidos, recados, rescisoes, pendentes }: MesPago,
  acompanhamento?: Acompanhamento,
): Promise<MudancasDepoisDoPagamento> {
  const mudancas: MudancasDepoisDoPagamento = { itens: [], soCadastro: 0, jaLancadas: 0, dispensadas: 0, destino: null }
  if (!fechada) return mudancas
  const recadoDe = new Map(recados.map(recado => [recado.funcionarioId, recado]))
  const aExaminar = fechada.linhas.filter(linha => {
    const { funcionarioId: id } = linha
    if (podeEstarNoutraEmpresa(contexto, id)) return false
    const mudou = (recadoDe.get(id)?.ultimaMudancaEm ?? '') > fechada.fechadaEm
    // O mês fecha sem a diferença do abono e do 13º, ainda que o aumento seja de antes: paga-se no seguinte.
    return acertos.has(id) || pendentes.has(id) || mudou || deveAParte(contexto, linha)
  })
  const examinar = (linha: LinhaDaFolhaFechada) =>
    diferencasDaLinha(contexto, fechada, linha, acertos.get(linha.funcionarioId), devolvidos.get(linha.funcionarioId))
  for (const d of await emFatias(aExaminar, examinar, acompanhamento)) {
    const { funcionarioId: id } = d
    const recado = recadoDe.get(id)
    const comRecado = recadoEmAberto(recado, fechadaEmPara(fechada, id), ultimoAcerto(acertos.get(id)))
    if (!comRecado && recado?.dispensa?.assinatura === assinaturaDasDiferencas(d)) mudancas.dispensadas++
    else if (comRecado || d.propostas.length || d.outras.length || d.saiuDaConta) mudancas.itens.push(d)
    else mudancas[d.jaLancadoCentavos > 0 ? 'jaLancadas' : 'soCadastro']++
  }
  const saiuEJaNaoRecebe = leitorDeQuemJaNaoRecebe(rescisoes)
  const comOMes = mudancas.itens.map(d => {
    const entraEm = mesQueRecebe(contexto, fechada, d)
    const saiuEm = entraEm && saiuEJaNaoRecebe(contexto.quadro.get(d.funcionarioId), entraEm)
    return { ...d, entraEm, ...(saiuEm && { saiuEm }) }
  })
  const destino = mesDaMaioria(comOMes)
  const itens = comOMes.map(({ entraEm, ...d }) => (entraEm === destino ? d : { ...d, entraEm }))
  return { ...mudancas, itens, destino }
}
