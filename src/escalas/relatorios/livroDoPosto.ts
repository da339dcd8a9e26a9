import type { Dia } from '@/data/calendario/dias'
import { diaNoFuso, paraMs } from '@/data/calendario/fuso'
import { porPessoa } from '../batidas/registrosDoPonto'
import { lotacaoEmVigor } from '../jornada/lotacao'
import type { Lotacao, MovimentoDoPosto } from '../tipos'

interface Livro {
  escalas: readonly Lotacao[]
  movimentos: readonly MovimentoDoPosto[]
}

export const diaDoMovimento = ({ em, desde }: MovimentoDoPosto): Dia => desde ?? diaNoFuso(em)

/** Uma transferência é escrita nos dois postos: chega ao do destino, e sai do outro. */
export const entrouNoPosto = ({ tipo, postoId, postoDestinoId }: MovimentoDoPosto): boolean =>
  tipo === 'acrescimo' || (tipo === 'transferencia' && postoDestinoId === postoId)

export const saiuDoPosto = (movimento: MovimentoDoPosto): boolean =>
  movimento.tipo === 'reducao' || (movimento.tipo === 'transferencia' && !entrouNoPosto(movimento))

const mudaDePosto = (movimento: MovimentoDoPosto): boolean => entrouNoPosto(movimento) || movimento.tipo === 'reducao'

function antesDe({ tipo, postoId, postoOrigemId }: MovimentoDoPosto, depois: string | null): string | null {
  if (tipo === 'acrescimo') return depois === postoId ? null : depois
  return tipo === 'reducao' ? postoId : postoOrigemId || depois
}

/** Onde a pessoa estava em cada dia: parte do posto de hoje e desfaz, de trás para a frente, o que se registrou depois. */
export function livroDoPosto({ funcionarioId, escalas, movimentos }: Livro & { funcionarioId: string }) {
  const atual = escalas.find(l => l.funcionarioId === funcionarioId && lotacaoEmVigor(l))?.postoId ?? null
  const entradas = movimentos
    .filter(m => m.funcionarioId === funcionarioId && mudaDePosto(m) && paraMs(m.em) !== null)
    .sort((a, b) => paraMs(b.em)! - paraMs(a.em)!)
    .map(movimento => ({ movimento, dia: diaDoMovimento(movimento) }))
  return {
    temLivro: entradas.length > 0,
    postoNoDia(dia: Dia): string | null {
      // A que se registrou por último é a que vale, ainda que com data de antes das outras.
      const vale = entradas.findIndex(entrada => entrada.dia <= dia)
      const depois = vale < 0 ? entradas : entradas.slice(0, vale)
      return depois.reduce((posto, { movimento }) => antesDe(movimento, posto), atual)
    },
  }
}

export interface PessoaDoPosto {
  escala: Lotacao
  diasNoPosto: ReadonlySet<Dia>
}

export function pessoasDoPostoPeloLivro(pedido: Livro & { postoId: string; dias: readonly Dia[] }): PessoaDoPosto[] {
  const daqui = ({ postoId }: { postoId: string }) => postoId === pedido.postoId
  const movimentosDe = porPessoa(pedido.movimentos)
  return [...porPessoa(pedido.escalas)].flatMap(([funcionarioId, dela]) => {
    const movimentos = movimentosDe.get(funcionarioId) ?? []
    if (!dela.some(daqui) && !movimentos.some(daqui)) return []
    // A deste posto na frente: quem tem duas lotações ativas sai no quadro das duas.
    const escalas = dela.toSorted((a, b) => Number(daqui(b)) - Number(daqui(a)))
    const { postoNoDia } = livroDoPosto({ funcionarioId, escalas, movimentos })
    const diasNoPosto = new Set(pedido.dias.filter(dia => postoNoDia(dia) === pedido.postoId))
    return diasNoPosto.size ? [{ escala: escalas.find(lotacaoEmVigor) ?? escalas[0]!, diasNoPosto }] : []
  })
}
