import { valorNaData } from '@/cadastro/contrato/vigenciaContratual'
import { fimDoContratoAnterior } from '@/cadastro/readmissao'
import { dataDaSaida, desligadaAte } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import type { BaseParaCalculo } from '@/data/base/linhas'
import { somarDias } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { calcularDecimo, type ResultadoDoDecimo } from '@/folha/decimo/calcularDecimo'
import {
  adiantadoDoDecimoPorPessoa,
  comoQuemJaTinhaSaido,
  contaNaParcela,
  type DecimoFechado,
  decimoReabertoDepoisDePago,
  type LinhaDoDecimoFechado,
  linhaDoDecimoFechado,
  type ParcelaDoDecimo,
  parcelasFechadas,
  primeiroDiaDoDecimo,
  recebidoPelaParcela,
  saldoADescontarDoDecimo,
} from '@/folha/decimo/decimoFechado'
import type { Rescisao } from '@/folha/rescisao/rescisaoConfirmada'
import type { Ferias } from '../tipos'
import { type ApuracaoDoDecimo, fichaNoAno } from './apuracao'

export type PessoaDoDecimo = ApuracaoDoDecimo & { func: Funcionario }

export interface AnoDoDecimo {
  ano: number
  /** Os de todas as empresas. */
  fechamentos: readonly DecimoFechado[]
  ferias: readonly Ferias[]
  /** As fichas de todas as empresas; só fazem falta a quem já recebeu neste ano e pode não estar na conta dele. */
  quadro?: readonly Funcionario[]
  /** As do ano; só fazem falta a uma parcela reaberta. */
  rescisoes?: readonly Rescisao[]
}

const linhasFechadas = ({ ano, fechamentos }: AnoDoDecimo, parcela: ParcelaDoDecimo) =>
  new Map(
    parcelasFechadas(fechamentos, ano, parcela).flatMap(({ linhas }) =>
      linhas.flatMap(linha => (linha.jaTinhaSaido ? [] : [[linha.funcionarioId, linha] as const])),
    ),
  )

const saiuNoAno = (ficha: Funcionario, ano: number) => desligadaAte(fichaNoAno(ficha, ano), `${ano}-12-31`)

const eDaEmpresa = (ficha: Funcionario, ano: number, empresaId: string) =>
  [empresaId, '', undefined].includes(fichaNoAno(ficha, ano).empresaId)

/** O termo confirmado abateu a parcela, ou a deixou para este fechamento. */
const contaComALinha = ({ origem }: Rescisao, linha: LinhaDoDecimoFechado, parcela: ParcelaDoDecimo): boolean => {
  const { decimoAnualJaFechado, decimoJaPagoCentavos = 0 } = origem.calculo
  const adiantado = recebidoPelaParcela('primeira', linha) + linha.adiantamentoFeriasCentavos
  return parcela === 'anual' ? decimoAnualJaFechado === true : adiantado > 0 && decimoJaPagoCentavos >= adiantado
}

/** O que outra empresa pagou a quem veio dela não se paga de novo, ainda que ela o tenha reaberto. */
const comoValemPara = (empresaId: string, fechamentos: readonly DecimoFechado[]): DecimoFechado[] =>
  fechamentos.map(f => (f.empresaId !== empresaId && decimoReabertoDepoisDePago(f) ? { ...f, situacao: 'fechada' } : f))

/**
 * A parcela reaberta continua com quem a recebeu e saiu: a rescisão, ou a nova empresa, conta com ela. De quem ainda não tem
 * termo, fica também a de quem não se marcou: sem ela, o termo pagaria o 13º de novo.
 */
function linhasDeQuemSaiu(
  reaberta: DecimoFechado | undefined,
  { quadro = [], rescisoes = [] }: AnoDoDecimo,
  escolhidos: readonly string[] | null | undefined,
) {
  if (!reaberta) return []
  const { ano, empresaId, parcela, linhas } = reaberta
  const foiPaga = decimoReabertoDepoisDePago(reaberta)
  const saiuDepois = (ficha: Funcionario) =>
    saiuNoAno(ficha, ano) && (dataDaSaida(fichaNoAno(ficha, ano)) ?? '') >= primeiroDiaDoDecimo(reaberta)
  // Destes, a conta de hoje já diz se a recebem. Quem mudou de empresa pode não estar nas fichas que se veem, nem a ficha dizer
  // que passou por aqui.
  const daContaDeHoje = new Set(
    quadro.flatMap(ficha => (eDaEmpresa(ficha, ano, empresaId) && !saiuDepois(ficha) ? ficha.id : [])),
  )
  return linhas.filter(linha => {
    const { funcionarioId } = linha
    const termos = rescisoes.filter(
      termo =>
        termo.funcionarioId === funcionarioId &&
        termo.situacao === 'confirmada' &&
        termo.dtDeslig.startsWith(`${ano}-`),
    )
    return (
      (foiPaga && !daContaDeHoje.has(funcionarioId)) ||
      termos.some(termo => contaComALinha(termo, linha, parcela)) ||
      (!termos.length && !!escolhidos && !escolhidos.includes(funcionarioId))
    )
  })
}

/** Quem afinal só entra depois deste ano não está na conta dele, e pode já ter recebido. */
function porEntrar(
  pessoas: readonly PessoaDoDecimo[],
  { ano, fechamentos, quadro = [] }: AnoDoDecimo,
  empresaId: string,
): PessoaDoDecimo[] {
  const naConta = new Set(pessoas.map(({ funcionarioId }) => funcionarioId))
  const receberam = new Set(
    fechamentos.flatMap(um => (um.ano === ano ? um.linhas.map(({ funcionarioId }) => funcionarioId) : [])),
  )
  return quadro.flatMap(func => {
    if (!receberam.has(func.id) || naConta.has(func.id) || !eDaEmpresa(func, ano, empresaId)) return []
    const { admissao = '' } = fichaNoAno(func, ano)
    const entrada = { ano, admissao, remuneracaoCentavos: 0 }
    return admissao > `${ano}-12-31` ? { func, funcionarioId: func.id, empresaId, entrada, avisos: [] } : []
  })
}

/** O que se pagou antes de a pessoa voltar é do contrato que acabou, ainda que já tivesse saído. */
const contratosAcabados = (pessoas: readonly PessoaDoDecimo[]) =>
  new Map(
    pessoas.map(({ func, entrada }) => {
      const admissao = entrada.admissao ?? ''
      return [func.id, fimDoContratoAnterior({ ...func, admissao }) && somarDias(admissao, -1)]
    }),
  )

interface ParcelaAFechar extends AnoDoDecimo, Pick<DecimoFechado, 'parcela' | 'empresaId'> {
  /** Numa parcela reaberta, só estes se recalculam, e os outros ficam com a linha que tinham. Sem isto, todos. */
  escolhidos?: readonly string[] | null
}

/** O que a parcela da empresa paga se fechar agora. Quem saiu recebe na rescisão; quem veio de outra empresa, uma vez só. */
export function linhasAFechar(
  naConta: readonly PessoaDoDecimo[],
  { parcela, empresaId, escolhidos, ...registros }: ParcelaAFechar,
  baseLegal: BaseParaCalculo,
): LinhaDoDecimoFechado[] {
  const { ano, ferias } = registros
  const fechamentos = comoValemPara(empresaId, registros.fechamentos)
  const doAno = { ...registros, fechamentos }
  const pessoas = [...naConta, ...porEntrar(naConta, doAno, empresaId)]
  const adiantados = adiantadoDoDecimoPorPessoa(ano, fechamentos, ferias, contratosAcabados(pessoas))
  const comEstaParcela = linhasFechadas(doAno, parcela)
  const comOCompleto = linhasFechadas(
    { ...doAno, fechamentos: fechamentos.filter(f => f.empresaId !== empresaId) },
    'anual',
  )
  const reaberta = fechamentos.find(
    f => f.situacao === 'reaberta' && f.ano === ano && f.parcela === parcela && f.empresaId === empresaId,
  )
  const comoEstava = agruparPor(reaberta?.linhas ?? [], ({ funcionarioId }) => funcionarioId)
  const deHoje = pessoas
    .filter(pessoa => pessoa.empresaId === empresaId && !saiuNoAno(pessoa.func, ano))
    .filter(({ funcionarioId: id }) => !comEstaParcela.has(id) && !comOCompleto.has(id))
    .flatMap(({ func, entrada, gratificacaoCentavos }): LinhaDoDecimoFechado | LinhaDoDecimoFechado[] => {
      const { id, nome } = func
      const pagas = comoEstava.get(id) ?? []
      // De quem tinha duas fichas, que se juntaram, nenhuma das duas linhas vale pelas duas.
      if (reaberta && escolhidos && !escolhidos.includes(id) && pagas.length < 2) return pagas
      const salarioCentavos = valorNaData(func, 'salarioCentavos', `${ano}-12-31`)
      const pedido = { parcela, funcionarioId: id, nome, entrada, adiantado: adiantados.get(id) }
      const { remuneracaoCentavos } = entrada
      const linha = linhaDoDecimoFechado(pedido, baseLegal)
      return {
        ...linha,
        remuneracaoCentavos,
        ...(salarioCentavos && { salarioCentavos }),
        ...(gratificacaoCentavos && { gratificacaoCentavos }),
      }
    })
  const linhas = deHoje.filter(linha => contaNaParcela(parcela, linha))
  const jaTem = new Set([...comEstaParcela.keys(), ...linhas.map(({ funcionarioId }) => funcionarioId)])
  const deQuemSaiu = linhasDeQuemSaiu(reaberta, doAno, escolhidos).filter(linha => !jaTem.has(linha.funcionarioId))
  for (const { funcionarioId } of deQuemSaiu) jaTem.add(funcionarioId)
  // De quem já recebeu e afinal não tem 13º, a linha em zeros ainda vai dizer o que se pagou.
  const semNada = deHoje.filter(({ funcionarioId: id }) => comoEstava.has(id) && !jaTem.has(id))
  // E a de quem, afinal, já tinha saído quando se pagou.
  const foiPaga = !!reaberta && decimoReabertoDepoisDePago(reaberta)
  const jaTinhamSaido = (registros.quadro ?? []).flatMap(ficha => {
    const [paga] = comoEstava.get(ficha.id) ?? []
    return foiPaga && paga && !jaTem.has(ficha.id) && saiuNoAno(ficha, ano) ? comoQuemJaTinhaSaido(paga) : []
  })
  return [...linhas, ...deQuemSaiu, ...semNada, ...jaTinhamSaido]
}

export interface ItemDoDecimo extends PessoaDoDecimo {
  /** O que já fechou vem como fechou. */
  r: ResultadoDoDecimo
  desligado: boolean
  /** O bruto que a conta de hoje daria, quando não é o que fechou. */
  brutoDeHojeCentavos?: number
  /** A licença-maternidade que só se soube depois de fechado. */
  licencaTardia?: string
}

const comoFechou = (linha: LinhaDoDecimoFechado): Partial<ResultadoDoDecimo> => ({
  avos: linha.avos,
  brutoCentavos: linha.brutoCentavos,
  primeiraParcelaCentavos: linha.primeiraParcelaCentavos,
  primeiraParcelaAPagarCentavos: linha.primeiraParcelaCentavos - linha.adiantamentoFeriasCentavos,
  adiantadoNasFeriasCentavos: linha.adiantamentoFeriasCentavos,
  inssCentavos: linha.inssCentavos,
  irrfCentavos: linha.irrfCentavos,
  segundaParcelaCentavos: linha.segundaParcelaCentavos - saldoADescontarDoDecimo(linha),
  segundaParcelaAPagarCentavos: linha.segundaParcelaCentavos,
  aDescontarDepoisCentavos: saldoADescontarDoDecimo(linha),
  fgtsCentavos: linha.fgtsCentavos,
  maternidadeCentavos: linha.maternidadeCentavos ?? 0,
})

export function itensDoDecimo(
  pessoas: readonly PessoaDoDecimo[],
  doAno: AnoDoDecimo,
  baseLegal: BaseParaCalculo,
): ItemDoDecimo[] {
  const { ano, ferias } = doAno
  const acabados = contratosAcabados(pessoas)
  const pagosPara = (empresaId: string) => {
    const fechamentos = comoValemPara(empresaId, doAno.fechamentos)
    return {
      adiantados: adiantadoDoDecimoPorPessoa(ano, fechamentos, ferias, acabados),
      primeiras: linhasFechadas({ ...doAno, fechamentos }, 'primeira'),
      anuais: linhasFechadas({ ...doAno, fechamentos }, 'anual'),
      jaAdiantou: parcelasFechadas(fechamentos, ano, 'primeira').some(f => f.empresaId === empresaId),
    }
  }
  const porEmpresa = new Map([...new Set(pessoas.map(({ empresaId }) => empresaId))].map(id => [id, pagosPara(id)]))
  return pessoas.map(pessoa => {
    const { adiantados, primeiras, anuais, jaAdiantou } = porEmpresa.get(pessoa.empresaId)!
    const { totalCentavos = 0, deFeriasCentavos = 0 } = adiantados.get(pessoa.funcionarioId) ?? {}
    // Quem entrou depois de a empresa fechar a 1ª parcela recebe tudo na 2ª.
    const primeiraFechou = primeiras.has(pessoa.funcionarioId) || jaAdiantou
    const entrada = {
      ...pessoa.entrada,
      adiantadoNasFeriasCentavos: deFeriasCentavos,
      ...(primeiraFechou && { primeiraParcelaCentavos: totalCentavos }),
    }
    const deHoje = calcularDecimo(entrada, baseLegal)
    const anual = anuais.get(pessoa.funcionarioId)
    const r = {
      ...deHoje,
      ...(primeiraFechou && { primeiraParcelaAPagarCentavos: totalCentavos - deFeriasCentavos }),
      ...(anual && comoFechou(anual)),
    }
    return {
      ...pessoa,
      entrada,
      r,
      desligado: saiuNoAno(pessoa.func, ano),
      ...(r.brutoCentavos !== deHoje.brutoCentavos && { brutoDeHojeCentavos: deHoje.brutoCentavos }),
      ...(anual &&
        deHoje.maternidadeCentavos > r.maternidadeCentavos && {
          licencaTardia: `Licença-maternidade digitada depois de fechado o 13º: reabra-o, refaça só esta pessoa, e ${formatarCentavos(deHoje.maternidadeCentavos - r.maternidadeCentavos)} voltam na guia.`,
        }),
    }
  })
}

type Parcela = Extract<keyof ResultadoDoDecimo, `${string}Centavos`>

export const somaDosItens = (itens: readonly Pick<ItemDoDecimo, 'r'>[], campo: Parcela): number =>
  itens.reduce((soma, { r }) => soma + r[campo], 0)
