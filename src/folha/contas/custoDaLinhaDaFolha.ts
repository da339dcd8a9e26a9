import { repartirProporcional } from '@/data/texto/numeros'
import type { ResultadoDaFolha } from '../calculo/tipos'
import type { LinhaDaFolhaFechada } from '../folhaFechada'
import { CATEGORIA_DA_FOLHA_SEM_POSTO, CATEGORIAS_DA_PONTE } from './categoriasDaFolha'

/** De 0 a 1: quanto de cada vale um pedido de compra já pagou. */
export type CoberturaDaPessoa = { vt: number; vr: number; va: number }

const SEM_COBERTURA: CoberturaDaPessoa = { vt: 0, vr: 0, va: 0 }

const QUANTIAS = [
  ...(['custoTotal', 'custoBeneficios', 'fgts', 'inssPatronal', 'provisoes'] as const),
  ...(['custoVTEmpresa', 'descontoVT', 'custoVREmpresa', 'descontoVR', 'custoVAEmpresa', 'descontoVA'] as const),
]

type Quantias = Pick<ResultadoDaFolha, (typeof QUANTIAS)[number]>

type Resultado = Partial<Quantias & Pick<ResultadoDaFolha, 'maternidade'>>

/**
 * Um fechamento antigo pode não ter algum campo: sem o zero, o salário do posto inteiro sumiria da conta. O salário-maternidade volta
 * na guia, como o salário-família: não é custo de ninguém.
 */
export function centavosDaLinha({ maternidade, ...r }: Resultado): Quantias {
  const quantias = Object.fromEntries(QUANTIAS.map(campo => [campo, Math.round(Number(r[campo])) || 0])) as Quantias
  if (!maternidade) return quantias
  const { centavos, inssPatronal } = maternidade
  return {
    ...quantias,
    custoTotal: quantias.custoTotal - centavos - inssPatronal,
    inssPatronal: quantias.inssPatronal - inssPatronal,
  }
}

/** O custo de quem mudou de posto reparte-se pelos dias em cada um; o dos outros é todo do posto da linha. */
export function repartirPelosPostos(
  { postoId, postos = [] }: Pick<LinhaDaFolhaFechada, 'postoId' | 'postos'>,
  centavos: number,
): { postoId: string | null; centavos: number }[] {
  const dias = Object.fromEntries(postos.map(posto => [posto.postoId, posto.dias]))
  const partes = postos.length ? repartirProporcional(centavos, dias) : null
  if (!partes) return [{ postoId, centavos }]
  return Object.entries(partes).map(([postoId, centavos]) => ({ postoId, centavos }))
}

const custosPorPessoa = (linhas: readonly LinhaDaFolhaFechada[]): string =>
  linhas
    .map(({ funcionarioId, postoId, postos = [], r }) =>
      JSON.stringify([funcionarioId, postoId, postos.map(({ postoId, dias }) => [postoId, dias]), centavosDaLinha(r)]),
    )
    .sort()
    .join()

/** Se as duas dão as mesmas contas a pagar: o dia em que cada um recebe não as muda. */
export const custamOMesmo = (umas: readonly LinhaDaFolhaFechada[], outras: readonly LinhaDaFolhaFechada[]): boolean =>
  custosPorPessoa(umas) === custosPorPessoa(outras)

/** As partes somam sempre o custo total, menos o que o pedido de compra pagou. */
export function custoDaLinhaDaFolha(
  resultado: Resultado,
  temPosto: boolean,
  { vt, vr, va }: CoberturaDaPessoa = SEM_COBERTURA,
): { categoriaId: string; centavos: number }[] {
  const r = centavosDaLinha(resultado)
  // Os totais de refeição já trazem a alimentação dentro.
  const daComida = (total: number, soVa: number) => Math.round((total - soVa) * vr) + Math.round(soVa * va)
  const transporteCoberto = Math.round(r.custoVTEmpresa * vt)
  const comidaCoberta = daComida(r.custoVREmpresa, r.custoVAEmpresa)
  const descontoCoberto = Math.round(r.descontoVT * vt) + daComida(r.descontoVR, r.descontoVA)
  const encargos = r.fgts + r.inssPatronal
  const partes: [string, number][] = temPosto
    ? [
        [CATEGORIAS_DA_PONTE.salario, r.custoTotal - encargos - r.provisoes - r.custoBeneficios - descontoCoberto],
        [CATEGORIAS_DA_PONTE.encargos, encargos],
        [CATEGORIAS_DA_PONTE.provisoes, r.provisoes],
        [CATEGORIAS_DA_PONTE.vt, r.custoVTEmpresa - transporteCoberto],
        [CATEGORIAS_DA_PONTE.vr, r.custoVREmpresa - comidaCoberta],
        [CATEGORIAS_DA_PONTE.beneficios, r.custoBeneficios - r.custoVTEmpresa - r.custoVREmpresa],
      ]
    : [[CATEGORIA_DA_FOLHA_SEM_POSTO, r.custoTotal - transporteCoberto - comidaCoberta - descontoCoberto]]
  return partes.filter(([, centavos]) => centavos).map(([categoriaId, centavos]) => ({ categoriaId, centavos }))
}
