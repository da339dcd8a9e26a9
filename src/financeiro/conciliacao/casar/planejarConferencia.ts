import { type TituloCarimbado, titulosDaLinha } from './carimbos'
import { linhaDeSaldo } from './lerOfx'
import { JA_IGNORADA } from './sessao'
import type { LinhaDoExtrato, LoteDaConciliacao, OQueSeFez } from './tipos'

interface Pedido {
  lotes: readonly LoteDaConciliacao[]
  carimbos: ReadonlyMap<string, readonly TituloCarimbado[]>
  ignorada: (linha: LinhaDoExtrato) => boolean
}

type Remedio = { tipo: 'concluir'; feito: OQueSeFez } | { tipo: 'reabrir' }
export type Cura = Remedio & { loteId: string; fitid: string }

const ignorar = (motivo: string): Remedio => ({ tipo: 'concluir', feito: { acao: 'ignorada', titulos: [], motivo } })

function remedioDa(linha: LinhaDoExtrato, { carimbos, ignorada }: Pedido): Remedio | null {
  const { memo, estado, feito } = linha
  const titulos = titulosDaLinha(carimbos, linha)
  if (estado === 'ignorada') return null
  if (estado !== 'pendente') return feito?.titulos.length && !titulos.length ? { tipo: 'reabrir' } : null
  if (titulos.length) return { tipo: 'concluir', feito: { acao: 'fora', titulos } }
  if (ignorada(linha)) return ignorar(`${JA_IGNORADA} (motivo não registrado na época)`)
  return linhaDeSaldo(memo) ? ignorar('Linha de saldo ou aviso do banco — não é movimento') : null
}

/** O que acertar nas linhas depois do que se fez em outras telas. */
export const planejarConferencia = (pedido: Pedido): Cura[] =>
  pedido.lotes.flatMap(({ id: loteId, linhas }) =>
    linhas.flatMap(linha => {
      const remedio = remedioDa(linha, pedido)
      return remedio ? [{ ...remedio, loteId, fitid: linha.fitid }] : []
    }),
  )
