/*
 * Builds the month's VT purchase spreadsheet and starts its download. People who do not receive
 * the VT in the month are dropped first, then each remaining person becomes one row through the
 * purchase calculation, worked in slices. The header goes on top and the month names both the file
 * and the sheet.
 */
import { calcularCompraDoMes, pessoaRecebeBeneficio } from '@/beneficios/compraDeBeneficio'
import type { Funcionario } from '@/cadastro/tipos'
import { baixarPlanilha } from '@/data/planilha/baixarPlanilha'
import type { Celula } from '@/data/planilha/celula'
import { emFatias } from '@/data/trabalho/emFatias'
import type { ContextoDaFolha } from '../calculo/contexto'
import { lugarDaPessoa, SEM_ALOCACAO } from '../calculo/pessoaDaPrevia'

/**
 * The order here must match the cells returned by linhaDaCompraDoVt, since nothing but position
 * ties a title to its value.
 */
const CABECALHO = [
  'Colaborador',
  'Posto',
  'Condução',
  'Valor/dia (R$)',
  'Dias previstos',
  'Por que estes dias',
  'Carregar (R$)',
  'Desconto colaborador (R$)',
  'Custo empresa (R$)',
]

/**
 * Blank descriptions are skipped: "Ônibus", "" and "Metrô" give "Ônibus + Metrô". When none is
 * left, join returns an empty text, which || replaces and ?? would let through.
 */
const conducaoDe = ({ valeTransporte }: Funcionario): string =>
  valeTransporte?.trechos
    ?.map(({ descricao }) => descricao)
    .filter(Boolean)
    .join(' + ') || 'valor do perfil'

function linhaDaCompraDoVt(contexto: ContextoDaFolha, func: Funcionario): Celula[] {
  const lugar = lugarDaPessoa(contexto, func)
  const { vt, dias } = calcularCompraDoMes(
    func,
    contexto.config,
    { ...lugar, competencia: contexto.competencia },
    contexto.baseLegal,
  )
  const quem = [func.nome, lugar.posto?.nome ?? SEM_ALOCACAO, conducaoDe(func)]
  // Cells carry reais as numbers, not text: 12345 centavos become 123.45.
  const reais = [vt.carregarCentavos, vt.descontoCentavos, vt.empresaCentavos].map(centavos => centavos / 100)
  return [...quem, vt.valorDiaCentavos / 100, vt.dias, dias.explicacaoVT, ...reais]
}

/** O que carregar no cartão de cada um para o mês da tela. */
export async function planilhaDeCompraDoVt(contexto: ContextoDaFolha): Promise<void> {
  const { competencia, funcionarios } = contexto
  const comVale = funcionarios.filter(func => pessoaRecebeBeneficio(func, competencia, 'VT'))
  const linhas = await emFatias(comVale, func => linhaDaCompraDoVt(contexto, func))
  await baixarPlanilha([CABECALHO, ...linhas], `compra-vt-${competencia}.xlsx`, `VT ${competencia}`)
}
