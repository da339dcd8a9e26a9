import { dataDaSaida, desligadaAte } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import type { BaseParaCalculo } from '@/data/base/linhas'
import { diaNoFuso, paraMs } from '@/data/calendario/fuso'
import type { Ferias } from '../tipos'
import type { ApuracaoDoDecimo } from './apuracao'
import { calcularDecimo, type ResultadoDoDecimo } from './calcularDecimo'
import {
  adiantadoDoDecimoPorPessoa,
  type DecimoFechado,
  type LinhaDoDecimoFechado,
  linhaDoDecimoFechado,
  type ParcelaDoDecimo,
  parcelasFechadas,
  saldoADescontarDoDecimo,
} from './decimoFechado'

export type PessoaDoDecimo = ApuracaoDoDecimo & { func: Funcionario }

export interface AnoDoDecimo {
  ano: number
  /** Os de todas as empresas. */
  fechamentos: readonly DecimoFechado[]
  ferias: readonly Ferias[]
  /** As fichas de todas as empresas; só fazem falta a uma parcela reaberta. */
  quadro?: readonly Funcionario[]
}

const linhasFechadas = ({ ano, fechamentos }: AnoDoDecimo, parcela: ParcelaDoDecimo) =>
  new Map(parcelasFechadas(fechamentos, ano, parcela).flatMap(f => f.linhas.map(l => [l.funcionarioId, l] as const)))

/** Reaberta depois de paga, a parcela continua com quem a recebeu e saiu: a rescisão, ou a nova empresa, conta com ela. */
function linhasDeQuemRecebeuESaiu(reaberta: DecimoFechado | undefined, quadro: readonly Funcionario[] = []) {
  if (!reaberta || diaNoFuso(paraMs(reaberta.reabertaEm)) < reaberta.pagamentoEm) return []
  const { ano, empresaId, pagamentoEm, linhas } = reaberta
  const saiuDepois = (ficha: Funcionario) =>
    desligadaAte(ficha, `${ano}-12-31`) && (dataDaSaida(ficha) ?? '') >= pagamentoEm
  const foiTransferida = (ficha: Funcionario) =>
    ficha.empresaId !== empresaId && ficha.empresasAnteriores?.some(anterior => anterior.empresaId === empresaId)
  const ids = new Set(quadro.filter(ficha => saiuDepois(ficha) || foiTransferida(ficha)).map(({ id }) => id))
  return linhas.filter(({ funcionarioId }) => ids.has(funcionarioId))
}

/** O que a parcela da empresa paga se fechar agora. Quem saiu recebe na rescisão; quem veio de outra empresa, uma vez só. */
export function linhasAFechar(
  pessoas: readonly PessoaDoDecimo[],
  { parcela, empresaId, ...doAno }: AnoDoDecimo & Pick<DecimoFechado, 'parcela' | 'empresaId'>,
  baseLegal: BaseParaCalculo,
): LinhaDoDecimoFechado[] {
  const { ano, fechamentos, ferias } = doAno
  const adiantados = adiantadoDoDecimoPorPessoa(ano, fechamentos, ferias)
  const jaPagas = [
    linhasFechadas(doAno, parcela),
    linhasFechadas({ ...doAno, fechamentos: fechamentos.filter(f => f.empresaId !== empresaId) }, 'anual'),
  ]
  const faltaPagar = ({ funcionarioId }: { funcionarioId: string }) =>
    !jaPagas.some(linhas => linhas.has(funcionarioId))
  const reaberta = fechamentos.find(
    f => f.situacao === 'reaberta' && f.ano === ano && f.parcela === parcela && f.empresaId === empresaId,
  )
  return pessoas
    .filter(pessoa => pessoa.empresaId === empresaId && !desligadaAte(pessoa.func, `${ano}-12-31`))
    .filter(faltaPagar)
    .map(({ func: { id, nome }, entrada }) =>
      linhaDoDecimoFechado({ parcela, funcionarioId: id, nome, entrada, adiantado: adiantados.get(id) }, baseLegal),
    )
    .filter(({ brutoCentavos }) => brutoCentavos > 0)
    .concat(linhasDeQuemRecebeuESaiu(reaberta, doAno.quadro).filter(faltaPagar))
}

export interface ItemDoDecimo extends PessoaDoDecimo {
  /** O que já fechou vem como fechou. */
  r: ResultadoDoDecimo
  desligado: boolean
  /** O bruto que a conta de hoje daria, quando não é o que fechou. */
  brutoDeHojeCentavos?: number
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
})

export function itensDoDecimo(
  pessoas: readonly PessoaDoDecimo[],
  doAno: AnoDoDecimo,
  baseLegal: BaseParaCalculo,
): ItemDoDecimo[] {
  const { ano, fechamentos, ferias } = doAno
  const adiantados = adiantadoDoDecimoPorPessoa(ano, fechamentos, ferias)
  const primeiras = linhasFechadas(doAno, 'primeira')
  const anuais = linhasFechadas(doAno, 'anual')
  const jaAdiantaram = new Set(parcelasFechadas(fechamentos, ano, 'primeira').map(({ empresaId }) => empresaId))
  return pessoas.map(pessoa => {
    const { totalCentavos = 0, deFeriasCentavos = 0 } = adiantados.get(pessoa.funcionarioId) ?? {}
    // Quem entrou depois de a empresa fechar a 1ª parcela recebe tudo na 2ª.
    const primeiraFechou = primeiras.has(pessoa.funcionarioId) || jaAdiantaram.has(pessoa.empresaId)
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
      desligado: desligadaAte(pessoa.func, `${ano}-12-31`),
      ...(r.brutoCentavos !== deHoje.brutoCentavos && { brutoDeHojeCentavos: deHoje.brutoCentavos }),
    }
  })
}

type Parcela = Extract<keyof ResultadoDoDecimo, `${string}Centavos`>

export const somaDosItens = (itens: readonly Pick<ItemDoDecimo, 'r'>[], campo: Parcela): number =>
  itens.reduce((soma, { r }) => soma + r[campo], 0)
