import type { Dia } from '@/data/calendario/dias'
import { diaNoFuso, paraMs } from '@/data/calendario/fuso'
import { porPessoa } from '../batidas/registrosDoPonto'
import { diaEmQueFoiCriada, lotacaoEmVigor, lotacaoValiaEm } from '../jornada/lotacao'
import { lotacoesVividas } from '../jornada/lotacoesVividas'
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

/** Em algum dia, as duas valiam. */
function coincidem(uma: Lotacao, outra: Lotacao): boolean {
  const chegou = [uma, outra].map(diaEmQueFoiCriada).sort().at(-1)!
  return [uma, outra].every(lotacao => lotacaoValiaEm(lotacao, chegou))
}

/** As lotações de cada dia, de quem já esteve em vários postos ao mesmo tempo: o livro só a segue de um para outro. */
function quemEsteveEmVarios(dela: readonly Lotacao[]): ((dia: Dia) => Lotacao[]) | undefined {
  if (dela.length < 2) return undefined
  const vividas = lotacoesVividas(dela).filter(({ postoId }) => postoId)
  const emVarios = vividas.some((uma, i) =>
    vividas.slice(i + 1).some(outra => outra.postoId !== uma.postoId && coincidem(uma, outra)),
  )
  return emVarios ? dia => vividas.filter(lotacao => lotacaoValiaEm(lotacao, dia)) : undefined
}

/**
 * Onde a pessoa estava em cada dia: parte do posto de hoje e desfaz, de trás para a frente, o que se registrou depois. De quem esteve em
 * vários ao mesmo tempo, segue a lotação que vem primeiro.
 */
export function livroDoPosto({ funcionarioId, escalas, movimentos }: Livro & { funcionarioId: string }) {
  const dela = escalas.filter(lotacao => lotacao.funcionarioId === funcionarioId)
  const atual = dela.find(lotacaoEmVigor)?.postoId ?? null
  const entradas = movimentos
    .filter(m => m.funcionarioId === funcionarioId && mudaDePosto(m) && paraMs(m.em) !== null)
    .sort((a, b) => paraMs(b.em)! - paraMs(a.em)!)
    .map(movimento => ({ movimento, dia: diaDoMovimento(movimento) }))
  const lotacoesNoDia = quemEsteveEmVarios(dela)
  const aPrimeira = lotacoesVividas(dela.slice(0, 1))
  function postoNoDia(dia: Dia): string | null {
    if (lotacoesNoDia) return aPrimeira.find(lotacao => lotacaoValiaEm(lotacao, dia))?.postoId || null
    // A que se registrou por último é a que vale, ainda que com data de antes das outras.
    const vale = entradas.findIndex(entrada => entrada.dia <= dia)
    const depois = vale < 0 ? entradas : entradas.slice(0, vale)
    return depois.reduce((posto, { movimento }) => antesDe(movimento, posto), atual)
  }
  return {
    temLivro: entradas.length > 0,
    postoNoDia,
    estavaNele: (postoId: string, dia: Dia): boolean =>
      lotacoesNoDia ? lotacoesNoDia(dia).some(lotacao => lotacao.postoId === postoId) : postoNoDia(dia) === postoId,
    /** Só de quem esteve em vários. */
    lotacaoNele: (postoId: string, dia: Dia): Lotacao | undefined =>
      lotacoesNoDia?.(dia).find(lotacao => lotacao.postoId === postoId),
  }
}

export interface PessoaDoPosto {
  escala: Lotacao
  diasNoPosto: ReadonlySet<Dia>
}

export function pessoasDoPostoPeloLivro(pedido: Livro & { postoId: string; dias: readonly Dia[] }): PessoaDoPosto[] {
  const { postoId, dias } = pedido
  const daqui = (registro: { postoId: string }) => registro.postoId === postoId
  const movimentosDe = porPessoa(pedido.movimentos)
  return [...porPessoa(pedido.escalas)].flatMap(([funcionarioId, dela]) => {
    const movimentos = movimentosDe.get(funcionarioId) ?? []
    if (!dela.some(daqui) && !movimentos.some(daqui)) return []
    // A deste posto na frente: quem tem duas lotações ativas sai no quadro das duas.
    const escalas = dela.toSorted((a, b) => Number(daqui(b)) - Number(daqui(a)))
    const { estavaNele, lotacaoNele } = livroDoPosto({ funcionarioId, escalas, movimentos })
    const nele = dias.filter(dia => estavaNele(postoId, dia))
    const ultimo = nele.at(-1)
    if (!ultimo) return []
    const escala = lotacaoNele(postoId, ultimo) ?? escalas.find(lotacaoEmVigor) ?? escalas[0]!
    return [{ escala, diasNoPosto: new Set(nele) }]
  })
}
