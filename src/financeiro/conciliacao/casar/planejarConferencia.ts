/*
 * Works out which statement lines must change after titles were settled or undone elsewhere. Each
 * line of each lot is compared with the titles now stamped for it, and remedioDa yields at most
 * one cure, tagged with lot and fitid; nothing is written here.
 */
import { type TituloCarimbado, titulosDaLinha } from './carimbos'
import { linhaDeSaldo } from './lerOfx'
import { JA_IGNORADA } from './sessao'
import type { LinhaDoExtrato, LoteDaConciliacao, OQueSeFez, TituloDoFeito } from './tipos'

interface Pedido {
  lotes: readonly LoteDaConciliacao[]
  carimbos: ReadonlyMap<string, readonly TituloCarimbado[]>
  ignorada: (linha: LinhaDoExtrato) => boolean
}

type Remedio = { tipo: 'concluir'; feito: OQueSeFez } | { tipo: 'reabrir' }
export type Cura = Remedio & { loteId: string; fitid: string }

const ignorar = (motivo: string): Remedio => ({ tipo: 'concluir', feito: { acao: 'ignorada', titulos: [], motivo } })

/** Desfeita numa fila e casada noutra, a linha é do título de agora. Os dos eventos mudam de nome ao pagar-se. */
const casouComOutro = (antes: readonly TituloDoFeito[], agora: readonly TituloCarimbado[]) =>
  antes.length > 0 && antes.every(({ colecao, id }) => !/^eventos/.test(colecao) && !agora.some(um => um.id === id))

function remedioDa(linha: LinhaDoExtrato, { carimbos, ignorada }: Pedido): Remedio | null {
  const { memo, estado, feito } = linha
  const titulos = titulosDaLinha(carimbos, linha)
  if (estado === 'ignorada') return null
  const deAntes = feito?.titulos ?? []
  const ficouSemTitulo = deAntes.length > 0 && !titulos.length
  // A resolved line is left alone unless it lost all its titles or casouComOutro finds others in
  // their place; a pending line always goes on.
  if (estado !== 'pendente' && !ficouSemTitulo && !casouComOutro(deAntes, titulos)) return null
  // Titles are tested before the ignore rules, so a line that has one is concluded as 'fora' even
  // when ignorada would also accept it.
  if (titulos.length) return { tipo: 'concluir', feito: { acao: 'fora', titulos } }
  if (ignorada(linha)) return ignorar(`${JA_IGNORADA} (motivo não registrado na época)`)
  if (linhaDeSaldo(memo)) return ignorar('Linha de saldo ou aviso do banco — não é movimento')
  // A line that was already pending needs no reopening, hence null.
  return ficouSemTitulo ? { tipo: 'reabrir' } : null
}

/** O que acertar nas linhas depois do que se fez em outras telas. */
export const planejarConferencia = (pedido: Pedido): Cura[] =>
  pedido.lotes.flatMap(({ id: loteId, linhas }) =>
    linhas.flatMap(linha => {
      const remedio = remedioDa(linha, pedido)
      return remedio ? [{ ...remedio, loteId, fitid: linha.fitid }] : []
    }),
  )
