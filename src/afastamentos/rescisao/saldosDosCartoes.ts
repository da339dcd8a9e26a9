/*
 * Works out what is left on a leaver's benefit cards and says it in a sentence per card. Paid
 * orders are split between the month of leaving and the later ones, grouped by account, and the
 * load is set against what was used. Cards of the month of leaving come first, then later months
 * in order. The same calculation, with nothing used, serves those who did not start.
 */
import type { Filtro } from '@nuvem/comum/consulta'
import { chaveDaConta, partesDaChave, rotuloDaConta } from '@/beneficios/contaCorrente/chaveDaConta'
import { pedidoPaga, pedidoSeConfere } from '@/beneficios/pedidos/estados'
import type { PedidoBeneficio } from '@/beneficios/pedidos/tipos'
import type { Mes } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { somaDe } from '@/data/empresa/somaDe'
import { formatarCentavos } from '@/data/texto/dinheiro'

/** Quem sai no fim do mês já costuma ter o cartão do seguinte carregado. */
export const buscaDosCartoes = (mesDaSaida: Mes): Filtro[] => [['competencia', '>=', mesDaSaida]]

export interface UsoDosCartoes {
  funcionarioId: string
  mesDaSaida: Mes
  pedidos: readonly PedidoBeneficio[]
  /** O que cada vale dava até o último dia, menos as faltas. */
  devido: Record<'vt' | 'vr' | 'va', { brutoCentavos: number }>
  semPonto: boolean
}

/**
 * The order of the checks matters: without clocking the remainder arrives as 0, and testing that
 * first would claim the card was used up.
 */
function leituraDaSobra(rotulo: string, doVt: boolean, carregado: number, sobra: number, semPonto: boolean) {
  const carga = `${rotulo}: carregado ${formatarCentavos(carregado)}`
  // Use is the load minus the remainder, so it does not exceed the load: with 20000 loaded and
  // 22000 due, it says 20000.
  const uso = `${carga}, usado ${formatarCentavos(carregado - sobra)}`
  const resto = formatarCentavos(sobra)
  const linha = (tipo: 'sem-sobra' | 'vt-pergunta' | 'do-trabalhador', texto: string) => ({ tipo, texto })
  if (semPonto)
    return linha(
      'sem-sobra',
      `${carga} — a pessoa não bate ponto, então o sistema não mede o que foi usado; confira à mão.`,
    )
  if (!sobra) return linha('sem-sobra', `${uso} — nada sobrou.`)
  return doVt
    ? linha(
        'vt-pergunta',
        `${uso} até a saída — sobraram ${resto} no cartão. Descontar no termo é a pergunta P-10 ao advogado (a linha vem desligada).`,
      )
    : linha(
        'do-trabalhador',
        `${uso} — sobraram ${resto}, que são do trabalhador (Decreto 10.854, art. 174, III): nada a descontar.`,
      )
}

export function saldosDosCartoesNaSaida({ funcionarioId, mesDaSaida, pedidos, devido, semPonto }: UsoDosCartoes) {
  const cargaDe = (lista: readonly PedidoBeneficio[]) =>
    somaDe(lista, ({ calculados }) => calculados[funcionarioId] ?? 0)
  const carregados = pedidos.filter(pedido => pedidoPaga(pedido) && cargaDe([pedido]) > 0)
  const doMes = carregados.filter(({ competencia }) => competencia === mesDaSaida)
  // O que ainda não foi à operadora perde a pessoa quando se confere antes de enviar.
  const deDepois = carregados.filter(pedido => pedido.competencia > mesDaSaida && !pedidoSeConfere(pedido))

  // `mes` is given for later months alone. It enters the key and the label, so one account with
  // loads in two months gives two distinct entries.
  function saldo(chave: string, daConta: readonly PedidoBeneficio[], usado: number, mes?: Mes) {
    const { beneficio } = partesDaChave(chave)
    const carregadoCentavos = cargaDe(daConta)
    // A later month needs no clocking: nothing in it was used, so the full load remains.
    const naoSeMede = semPonto && !mes
    // When more was due than loaded, the remainder stops at zero instead of going negative.
    const sobraCentavos = naoSeMede ? 0 : Math.max(0, carregadoCentavos - usado)
    const rotulo = rotuloDaConta(chave) + (mes ? ` de ${mesBr(mes)}` : '')
    return {
      chave: mes ? `${chave} ${mes}` : chave,
      carregadoCentavos,
      sobraCentavos,
      operadora: daConta[0]!.operadoraNome,
      rotulo,
      ...leituraDaSobra(rotulo, beneficio === 'VT', carregadoCentavos, sobraCentavos, naoSeMede),
    }
  }

  const porConta = (lista: readonly PedidoBeneficio[]) =>
    [...agruparPor(lista, chaveDaConta)].sort(([a], [b]) => a.localeCompare(b))
  return [
    ...porConta(doMes).map(([chave, daConta]) => {
      const { beneficio } = partesDaChave(chave)
      // Com dois cartões de transporte, o uso se reparte como a carga.
      const parte = cargaDe(daConta) / cargaDe(doMes.filter(pedido => pedido.beneficio === beneficio))
      // Cards with 10000 and 30000 loaded and 20000 used take 5000 and 15000 of the use, leaving
      // 5000 and 15000. The divisor is above zero because orders with no load for this person were
      // dropped earlier. The keys of `devido` are in lower case, unlike the benefit in the account
      // key.
      const usado = Math.round(devido[beneficio.toLowerCase() as keyof typeof devido].brutoCentavos * parte)
      return saldo(chave, daConta, usado)
    }),
    ...[...agruparPor(deDepois, ({ competencia }) => competencia)]
      .sort(([a], [b]) => a.localeCompare(b))
      .flatMap(([mes, doMesSeguinte]) =>
        porConta(doMesSeguinte).map(([chave, daConta]) => saldo(chave, daConta, 0, mes)),
      ),
  ]
}

/** Sem contrato não há termo de que descontar: só a operadora devolve o que se carregou. */
export function cartoesDeQuemNaoEntrou(funcionarioId: string, pedidos: readonly PedidoBeneficio[]): string[] {
  const nada = { brutoCentavos: 0 }
  // With nothing due in the three benefits, no use is taken off the loads.
  const devido = { vt: nada, vr: nada, va: nada }
  return saldosDosCartoesNaSaida({ funcionarioId, mesDaSaida: '', pedidos, devido, semPonto: false }).map(
    ({ rotulo, carregadoCentavos }) => `${rotulo}, ${formatarCentavos(carregadoCentavos)}`,
  )
}
