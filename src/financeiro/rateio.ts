import type { Despesa, ParteDoRateio } from '@/data/lancamentos/despesa'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { repartirProporcional } from '@/data/texto/numeros'
import { CATEGORIAS_DA_PONTE } from '@/folha/contas/categoriasDaFolha'

export const MINIMO_DE_PARTES = 2

const SEPARADOR = '#'
const QUANTIAS = ['valorPagoCentavos', 'jurosCentavos', 'multaCentavos', 'descontoCentavos'] as const

export type LinhaDaDespesa = Despesa & { parteExtraDoRateio?: true }

export const idDaContaDaLinha = (id: string): string => id.split(SEPARADOR)[0]!

/** Nulas quando a conta não é rateada, ou as partes já não somam o valor dela. */
export function partesDoRateio({ rateio, valorCentavos }: Pick<Despesa, 'rateio' | 'valorCentavos'>) {
  const partes = (rateio ?? []).map(
    ({ categoriaId, postoId, centroCustoId, centavos }): ParteDoRateio => ({
      categoriaId: categoriaId?.trim() || null,
      postoId: postoId?.trim() || null,
      centroCustoId: centroCustoId?.trim() || null,
      centavos,
    }),
  )
  const valem = partes.every(p => Number.isInteger(p.centavos) && p.centavos > 0 && !(p.postoId && p.centroCustoId))
  const soma = partes.reduce((total, { centavos }) => total + centavos, 0)
  return partes.length >= MINIMO_DE_PARTES && valem && soma === Math.round(valorCentavos) ? partes : null
}

/** O primeiro problema da divisão; nulo quando ela fecha. */
export function validarRateio(partes: readonly ParteDoRateio[], valorCentavos: number): string | null {
  if (partes.length < MINIMO_DE_PARTES)
    return 'O rateio precisa de pelo menos duas partes — com uma só, use a categoria e o centro de custo normais.'
  for (const [i, { centavos, categoriaId }] of partes.entries()) {
    if (!Number.isInteger(centavos) || centavos <= 0) return `A parte ${i + 1} está sem valor.`
    if (!categoriaId?.trim())
      return `A parte ${i + 1} está sem categoria — é a categoria que leva o valor para a linha certa da DRE.`
  }
  const falta = partes.reduce((resto, { centavos }) => resto - centavos, Math.round(valorCentavos))
  if (falta > 0) return `As partes somam menos que o valor da conta: faltam ${formatarCentavos(falta)}.`
  return falta < 0 ? `As partes somam mais que o valor da conta: sobram ${formatarCentavos(-falta)}.` : null
}

function linhasDaConta(despesa: Despesa, partes: readonly ParteDoRateio[]): LinhaDaDespesa[] {
  const { id, rateio: _, categoriaId: _categoria, postoId: _posto, centroCustoId: _centro, ...conta } = despesa
  const chave = (i: number) => String(i).padStart(4, '0')
  const repartidos = new Map<number, Record<string, number>>()
  return partes.map(({ categoriaId, postoId, centroCustoId, centavos }, i) => {
    function quinhao(valor: number) {
      const total = Math.round(valor)
      // Quase toda conta se paga pelo valor dela, que as partes já somam.
      if (total === Math.round(conta.valorCentavos)) return centavos
      let quinhoes = repartidos.get(total)
      if (!quinhoes) {
        const pesos = Object.fromEntries(partes.map((parte, n) => [chave(n), parte.centavos]))
        quinhoes = repartirProporcional(total, pesos) ?? {}
        repartidos.set(total, quinhoes)
      }
      return quinhoes[chave(i)] ?? 0
    }
    // O id vem antes do resto da conta: pôr campos novos num objeto que começa por outro custa muito mais.
    const linha: LinhaDaDespesa = { id: `${id}${SEPARADOR}${i + 1}`, ...conta, valorCentavos: centavos }
    if (categoriaId) linha.categoriaId = categoriaId
    if (postoId) linha.postoId = postoId
    if (centroCustoId) linha.centroCustoId = centroCustoId
    if (conta.usoDaProvisao && categoriaId !== CATEGORIAS_DA_PONTE.provisoes) linha.usoDaProvisao = false
    if (partes.findIndex(parte => parte.categoriaId === categoriaId) < i) linha.parteExtraDoRateio = true
    for (const campo of QUANTIAS) if (conta[campo] != null) linha[campo] = quinhao(conta[campo])
    if (conta.pagamentos)
      linha.pagamentos = conta.pagamentos.map(pagamento => ({
        ...pagamento,
        valorCentavos: quinhao(pagamento.valorCentavos),
        ...(pagamento.encargosCentavos != null && { encargosCentavos: quinhao(pagamento.encargosCentavos) }),
      }))
    return linha
  })
}

/** Dá a `ler` uma linha para cada parte, sem as guardar: a lista de um ano de contas pesa mais do que somá-las. */
export function percorrerRateios(contas: readonly Despesa[], ler: (linha: LinhaDaDespesa) => void) {
  let naoAbertas = 0
  for (const conta of contas) {
    const rateada = !conta.beneficioPedido && !!conta.rateio?.length
    const partes = rateada ? partesDoRateio(conta) : null
    if (rateada && !partes) naoAbertas++
    if (partes) for (const linha of linhasDaConta(conta, partes)) ler(linha)
    else ler(conta)
  }
  const aviso = `${naoAbertas} conta(s) rateada(s) tiveram o valor mudado sem acertar as partes — elas ficaram inteiras na categoria e no centro principais. Abra a conta e acerte o rateio.`
  return { naoAbertas, avisos: naoAbertas ? [aviso] : [] }
}

/** Uma linha para cada parte das contas rateadas: é assim que as lê quem classifica custos. */
export function abrirRateios(contas: readonly Despesa[]) {
  const despesas: LinhaDaDespesa[] = []
  return { despesas, ...percorrerRateios(contas, linha => despesas.push(linha)) }
}
