/*
 * Validates, stores and describes the versions of the payment days, which are kept per company and
 * start at a given month. salvarDiaDePagamento returns either a refusal or a new set for all
 * companies, without changing the one received. mantemOsMesesPassados compares two such sets,
 * looking only at versions that start before the current month.
 */
import { iguais } from '@nuvem/comum/consulta'
import { ehMes, type Mes } from '@/data/calendario/dias'
import { type Montagem, montado, recusado } from '../montagem'
import type { DiasDePagamento, VersaoDosDias } from './diasDePagamento'
import { FORMAS_DO_SALARIO } from './formasDoSalario'

const MES_E_DIA = /^(0[1-9]|1[0-2])-(0[1-9]|[12]\d|3[01])$/

/**
 * Both limits are allowed. undefined is not an integer, so it counts as out of range before the
 * comparisons run.
 */
const fora = (numero: number | undefined, de: number, ate: number): boolean =>
  !Number.isInteger(numero) || numero! < de || numero! > ate

function recusaDaVersao(versao: VersaoDosDias, mesAtual: Mes): string | undefined {
  const { aPartirDe, salario, adiantamento, ferias, decimo, rescisao } = versao
  // Each pair is a condition that refuses and its message. The conditions are all computed up
  // front and the first truthy one wins, so the order sets which message shows. A part left out of
  // the version is falsy and is not checked.
  const recusas: [unknown, string][] = [
    [!ehMes(aPartirDe), 'Escolha o mês a partir do qual vale.'],
    [aPartirDe < mesAtual, 'Não se muda o dia de pagamento de um mês que já passou.'],
    [
      decimo && !(MES_E_DIA.test(decimo.primeira) && MES_E_DIA.test(decimo.segunda)),
      'As datas do 13º vão como MM-DD (ex.: 11-30).',
    ],
    [salario?.forma === 'diaUtil' && fora(salario.n, 1, 5), 'O salário sai do 1º ao 5º dia útil.'],
    [salario?.forma === 'diaFixo' && fora(salario.dia, 1, 31), 'O dia do salário vai de 1 a 31.'],
    [adiantamento && fora(adiantamento.dia, 1, 31), 'O dia do adiantamento vai de 1 a 31.'],
    [ferias && fora(ferias.diasAntes, 2, 30), 'As férias se pagam de 2 a 30 dias antes do início.'],
    [rescisao && fora(rescisao.diasDepois, 0, 10), 'A rescisão se paga em até 10 dias.'],
  ]
  return recusas.find(([vale]) => vale)?.[1]
}

/** Os dias de todas as empresas, com esta versão no lugar da que começava no mesmo mês. */
export function salvarDiaDePagamento(
  dias: DiasDePagamento | undefined,
  empresaId: string,
  versao: VersaoDosDias,
  mesAtual: Mes,
): Montagem<DiasDePagamento> {
  const erro = recusaDaVersao(versao, mesAtual)
  if (erro) return recusado(erro)
  // Drops the version of the same month, so a company doesn't end up with two: saving 2026-05 over
  // 2026-01 and 2026-05 leaves two versions, not three.
  const outras = (dias?.[empresaId] ?? []).filter(({ aPartirDe }) => aPartirDe !== versao.aPartirDe)
  return montado({ ...dias, [empresaId]: [...outras, versao].sort((a, b) => a.aPartirDe.localeCompare(b.aPartirDe)) })
}

/** Deles sai o mês do imposto de renda: mudar os de um mês que passou refaria a conta dele. */
export function mantemOsMesesPassados(
  antes: DiasDePagamento | undefined,
  depois: DiasDePagamento | undefined,
  mesAtual: Mes,
): boolean {
  // A company missing on one side counts as having no versions.
  const passadas = (versoes: readonly VersaoDosDias[] = []) => versoes.filter(({ aPartirDe }) => aPartirDe < mesAtual)
  // Takes the ids of both sides, so adding or removing a company with past versions also fails the
  // comparison.
  return Object.keys({ ...antes, ...depois }).every(id => iguais(passadas(antes?.[id]), passadas(depois?.[id])))
}

function resumoDoSalario({ forma, n, dia }: NonNullable<VersaoDosDias['salario']>): string {
  // The table is indexed by forma on the spot: diaUtil with n 5 gives " (5º)", diaFixo with dia 10
  // gives " (dia 10)".
  const qual = { diaUtil: ` (${n}º)`, diaFixo: ` (dia ${dia})`, ultimoDiaUtil: '' }[forma]
  // Cuts the label at its first parenthesis, so the detail from qual takes that place.
  return `salário: ${FORMAS_DO_SALARIO[forma].split(' (')[0]}${qual}`
}

/**
 * Parts the version leaves out are dropped; with none left, the joined text is empty and the
 * fallback shows.
 */
export const resumoDoDiaDePagamento = ({ salario, adiantamento, ferias, decimo, rescisao }: VersaoDosDias): string =>
  [
    salario && resumoDoSalario(salario),
    adiantamento && `adiantamento: dia ${adiantamento.dia}`,
    ferias && `férias: ${ferias.diasAntes} dias antes`,
    decimo && `13º: ${decimo.primeira} e ${decimo.segunda}`,
    rescisao && `rescisão: ${rescisao.diasDepois} dias`,
  ]
    .filter(Boolean)
    .join(' · ') || 'nada (o de sempre)'
