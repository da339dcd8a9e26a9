/*
 * Divides one bank movement among the chosen titles and explains the result in a sentence. The
 * choice is checked first, then titles are paid in order until the money ends, and a surplus needs
 * an accepted destination before the result comes back without a recusa. A refusal is returned as
 * data rather than thrown, so the caller must look at recusa before using the allocations.
 */
import { agruparPor } from '@/data/empresa/agruparPor'
import { pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import type { TituloParaCombinar } from './combinacoes'

export type DestinoDaSobra = 'encargos' | 'credito'

/**
 * valorCentavos is principal plus encargos; just the principal counts against the title's open
 * balance.
 */
export interface Alocacao {
  titulo: TituloParaCombinar
  valorCentavos: number
  encargosCentavos: number
  principalCentavos: number
}

export interface Reparticao {
  lancamentoCentavos: number
  somaDosSaldosCentavos: number
  diferencaCentavos: number
  situacao: 'vazio' | 'fecha' | 'falta' | 'sobra'
  alocacoes: Alocacao[]
  foraDoRateio: TituloParaCombinar[]
  sobraCentavos: number
  recusa: string | null
  frase: string
}

interface Pedido {
  lancamentoCentavos: number
  escolhidos: readonly TituloParaCombinar[]
  destinoDaSobra?: DestinoDaSobra | null
}

function recusaDaEscolha({ lancamentoCentavos, escolhidos }: Pedido): string | null {
  if (!escolhidos.length) return 'Escolha pelo menos um título.'
  if (!lancamentoCentavos) return 'Este lançamento não tem valor para repartir.'
  // A second element in a group means the same side and id were chosen twice; the same id on both
  // sides is not a repeat.
  const repetido = [...agruparPor(escolhidos, ({ lado, id }) => `${lado}:${id}`).values()].find(iguais => iguais[1])
  if (repetido) return `"${repetido[0]!.descricao}" está na lista duas vezes — cada título entra uma vez só.`
  return escolhidos.some(({ lado }) => lado !== escolhidos[0]!.lado)
    ? 'Um lançamento do banco não pode quitar fatura e despesa ao mesmo tempo — o dinheiro só anda para um lado.'
    : null
}

function recusaDaSobra({ escolhidos, destinoDaSobra }: Pedido, sobra: string): string | null {
  if (!destinoDaSobra)
    return `Sobram ${sobra} depois de quitar os títulos escolhidos. Diga o que é essa sobra antes de confirmar — juros/multa, ou dinheiro a mais do cliente.`
  return destinoDaSobra === 'credito' && escolhidos[0]!.lado === 'despesa'
    ? 'Numa saída, o que se paga a mais é juros/multa. Se não for, a seleção é que está incompleta — inclua o outro título em vez de criar uma despesa que ninguém lançou.'
    : null
}

/**
 * The explicit order counts when both titles have one; a tie or a missing order falls to the date,
 * then to the id.
 */
const naOrdemDaBaixa = (a: TituloParaCombinar, b: TituloParaCombinar): number =>
  (a.ordem !== undefined && b.ordem !== undefined ? a.ordem - b.ordem : 0) ||
  a.data.localeCompare(b.data) ||
  a.id.localeCompare(b.id)

function fraseDe({ alocacoes, foraDoRateio, sobraCentavos }: Reparticao, destino: Pedido['destinoDaSobra']): string {
  // Money is handed out in order, so just the last allocation can be partial: with two titles paid
  // in full, index 2 is the partial one or undefined.
  const quitados = alocacoes.filter(um => um.principalCentavos >= um.titulo.saldoCentavos).length
  const parcial = alocacoes[quitados]
  const fica = parcial && formatarCentavos(parcial.titulo.saldoCentavos - parcial.principalCentavos)
  const aSobra = destino === 'encargos' ? 'lançados como juros/multa' : 'viram um recebimento avulso'
  return [
    quitados && `quita ${pluralizar(quitados, 'título', 'títulos')}`,
    parcial && `deixa ${fica} em aberto em "${parcial.titulo.descricao}"`,
    sobraCentavos && `${formatarCentavos(sobraCentavos)} ${aSobra}`,
    foraDoRateio.length && `${foraDoRateio.length} título(s) ficam de fora — o dinheiro acabou antes deles`,
  ]
    .filter(Boolean)
    .join(' · ')
}

/** Quita os títulos em ordem até o dinheiro acabar; o último pode ficar em parte aberto. */
export function repartirLancamento(pedido: Pedido): Reparticao {
  const { escolhidos, destinoDaSobra } = pedido
  // The sign is dropped because the side comes from the titles: an outgoing -10000 is shared out
  // as 10000.
  const lancamentoCentavos = Math.abs(pedido.lancamentoCentavos)
  const somaDosSaldosCentavos = escolhidos.reduce((soma, um) => soma + Math.max(0, um.saldoCentavos), 0)
  const diferencaCentavos = lancamentoCentavos - somaDosSaldosCentavos
  const conta: Reparticao = {
    lancamentoCentavos,
    somaDosSaldosCentavos,
    diferencaCentavos,
    situacao: 'vazio',
    sobraCentavos: 0,
    alocacoes: [],
    foraDoRateio: [],
    recusa: recusaDaEscolha(pedido),
    frase: '',
  }
  if (conta.recusa) return { ...conta, frase: escolhidos.length ? conta.recusa : 'Nenhum título escolhido.' }

  let resta = lancamentoCentavos
  for (const titulo of escolhidos.toSorted(naOrdemDaBaixa)) {
    // A negative balance takes nothing. With 10000 for balances of 6000, 3000 and 3000, the parts
    // are 6000, 3000 and 1000, and a diferencaCentavos of -2000 makes it 'falta'.
    const parte = Math.min(Math.max(0, titulo.saldoCentavos), resta)
    resta -= parte
    if (parte) conta.alocacoes.push({ titulo, valorCentavos: parte, encargosCentavos: 0, principalCentavos: parte })
    else conta.foraDoRateio.push(titulo)
  }
  conta.sobraCentavos = resta
  conta.situacao = resta ? 'sobra' : diferencaCentavos ? 'falta' : 'fecha'
  const sobra = formatarCentavos(resta)
  const primeira = conta.alocacoes[0]
  if (!primeira) return { ...conta, recusa: 'Os títulos escolhidos não têm nada em aberto.' }
  const recusa = resta ? recusaDaSobra(pedido, sobra) : null
  if (recusa) return { ...conta, recusa, frase: `O banco trouxe ${sobra} a mais do que a soma dos títulos.` }
  // The whole surplus goes to the first title as charges: 10500 for one balance of 10000 gives
  // valorCentavos 10500 and encargosCentavos 500, with the principal still 10000. As credit, it
  // stays in sobraCentavos alone.
  if (destinoDaSobra === 'encargos')
    conta.alocacoes[0] = { ...primeira, valorCentavos: primeira.valorCentavos + resta, encargosCentavos: resta }
  return { ...conta, frase: fraseDe(conta, destinoDaSobra) }
}
