import { chaveDaConta, partesDaChave, rotuloDaConta } from '@/beneficios/contaCorrente/chaveDaConta'
import { pedidoPaga } from '@/beneficios/pedidos/estados'
import type { PedidoBeneficio } from '@/beneficios/pedidos/tipos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { somaDe } from '@/data/empresa/somaDe'
import { formatarCentavos } from '@/data/texto/dinheiro'

export interface UsoDosCartoes {
  funcionarioId: string
  /** Os do mês da saída. */
  pedidos: readonly PedidoBeneficio[]
  /** O que cada vale dava até o último dia, menos as faltas. */
  devido: Record<'vt' | 'vr' | 'va', { brutoCentavos: number }>
  semPonto: boolean
}

function leituraDaSobra(rotulo: string, doVt: boolean, carregado: number, sobra: number, semPonto: boolean) {
  const carga = `${rotulo}: carregado ${formatarCentavos(carregado)}`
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

export function saldosDosCartoesNaSaida({ funcionarioId, pedidos, devido, semPonto }: UsoDosCartoes) {
  const cargaDe = (lista: readonly PedidoBeneficio[]) =>
    somaDe(lista, ({ calculados }) => calculados[funcionarioId] ?? 0)
  const pagos = pedidos.filter(pedido => pedidoPaga(pedido) && cargaDe([pedido]) > 0)
  return [...agruparPor(pagos, chaveDaConta)]
    .sort(([a], [b]) => a.localeCompare(b))
    .map(([chave, daConta]) => {
      const { beneficio } = partesDaChave(chave)
      const carregadoCentavos = cargaDe(daConta)
      // Com dois cartões de transporte, o uso se reparte como a carga.
      const parte = carregadoCentavos / cargaDe(pagos.filter(pedido => pedido.beneficio === beneficio))
      const usado = Math.round(devido[beneficio.toLowerCase() as keyof typeof devido].brutoCentavos * parte)
      const sobraCentavos = semPonto ? 0 : Math.max(0, carregadoCentavos - usado)
      return {
        chave,
        carregadoCentavos,
        sobraCentavos,
        operadora: daConta[0]!.operadoraNome,
        ...leituraDaSobra(rotuloDaConta(chave), beneficio === 'VT', carregadoCentavos, sobraCentavos, semPonto),
      }
    })
}
