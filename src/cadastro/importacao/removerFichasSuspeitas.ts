/*
 * Deletes the chosen fichas one by one, in the order given, and turns the outcome into a notice
 * plus the ids still to be handled. Deleted fichas are counted, those refused for their history
 * are set aside, and a single position counter tells which ones were not reached.
 */
import type { AvisoDaAcao } from '../saida/avisoDaSaida'
import { excluirFicha, FichaComHistoricoError } from '../saida/fichaDeColaborador'
import type { FichaSuspeita } from './faxinaCadastro'

interface PedidoDeRemocao {
  fichas: readonly Pick<FichaSuspeita, 'id' | 'nome'>[]
  aoAndar: (feitas: number) => void
  /** Perguntado antes de cada ficha. */
  parar: () => boolean
}

export interface ResultadoDaRemocao {
  aviso: AvisoDaAcao
  /** As que ficaram, e continuam escolhidas. */
  restantes: string[]
}

function avisoDoFim(removidas: number, comHistorico: readonly string[]): AvisoDaAcao {
  const quantas = `${removidas} ${removidas === 1 ? 'cadastro removido' : 'cadastros removidos'}`
  const texto = `${quantas}. A trilha de auditoria diz quem apagou.`
  // One kept ficha is enough to make the notice an error, even when others were removed.
  if (!comHistorico.length) return { texto, tipo: 'success' }
  const ficaram =
    comHistorico.length === 1 ? '1 tem histórico e ficou' : `${comHistorico.length} têm histórico e ficaram`
  return { texto: `${texto} ${ficaram} — exclua pela ficha: ${comHistorico.join(', ')}.`, tipo: 'error' }
}

/** Quem tem histórico fica, e é dito pelo nome; qualquer outra falha para tudo, e repetir continua de onde parou. */
export async function removerFichasSuspeitas({ fichas, aoAndar, parar }: PedidoDeRemocao): Promise<ResultadoDaRemocao> {
  let removidas = 0
  let vistas = 0
  const comHistorico: Pick<FichaSuspeita, 'id' | 'nome'>[] = []
  // With f0 deleted, f1 kept and a stop before f2, vistas is 2 and this gives f1, then f2.
  const restantes = () => [...comHistorico, ...fichas.slice(vistas)].map(({ id }) => id)
  for (const ficha of fichas) {
    if (parar()) break
    try {
      await excluirFicha(ficha.id)
      removidas++
    } catch (erro) {
      if (!(erro instanceof FichaComHistoricoError)) {
        const mensagem = erro instanceof Error ? erro.message : String(erro)
        const texto = `Removi ${removidas} e parei num erro (${mensagem}) — rode de novo para concluir.`
        return { aviso: { texto, tipo: 'error' }, restantes: restantes() }
      }
      comHistorico.push(ficha)
    }
    // Counted only once the ficha is settled: on the early return above, the failing one is still
    // inside slice(vistas) and so stays among the remaining.
    aoAndar(++vistas)
  }
  const nomes = comHistorico.map(({ nome }) => nome)
  return { aviso: avisoDoFim(removidas, nomes), restantes: restantes() }
}
