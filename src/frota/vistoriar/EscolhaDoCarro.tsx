/*
 * Lists the cars a driver can choose for an inspection and hands the chosen id to the caller. Each
 * car is first given a situation for this user, which carries its rank, badge colour and text.
 * Cars without a situation or that don't match the search are dropped, and the rest are sorted by
 * rank. The list is rebuilt from the props on each render, so the search text is the only state
 * kept here.
 */
import { useState } from 'react'
import { Selo, type Tom } from '@/data/ui/avisos/Selo'
import { textoCasa } from '@/data/ui/listas/busca'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { ListaLonga } from '@/data/ui/listas/ListaLonga'
import { MensagemVazia } from '@/data/ui/pagina/Vazio'
import { comQuemEsta, estadoDoVeiculo, momentoCurto } from '../regras/frota'
import type { Veiculo } from '../tipos'
import { BotaoDoQrDoCarro } from './BotaoDoQrDoCarro'

/**
 * The position in this array is the sort rank: 'comigo' is 0 and comes first, 'em-uso' is 3 and
 * comes last. The type of `qual` is derived from it, so a new situation has to be added here
 * before it can be returned.
 */
const ORDEM = ['comigo', 'disponivel', 'na-oficina', 'em-uso'] as const

interface Situacao {
  qual: (typeof ORDEM)[number]
  tom: Tom
  texto: string
}

/** Como o motorista vê o carro: o que está com ele vem primeiro, e o que não pode levar, no fim. */
function situacaoParaQuemDirige(veiculo: Veiculo, uid: string): Situacao | null {
  const estado = estadoDoVeiculo(veiculo)
  if (estado.estado === 'inativo') return null
  // Use is tested before maintenance, so a car that is out and also has open maintenance reads as
  // in use.
  if (estado.estado === 'em-uso')
    return estado.comUid === uid
      ? { qual: 'comigo', tom: 'info', texto: `Com ${comQuemEsta(veiculo, uid)} desde ${momentoCurto(estado.desde)}` }
      : { qual: 'em-uso', tom: 'neutro', texto: `Em uso com ${estado.comNome || 'outra pessoa'}` }
  return veiculo.manutencao.abertas
    ? { qual: 'na-oficina', tom: 'atencao', texto: 'Em manutenção' }
    : { qual: 'disponivel', tom: 'ok', texto: 'Disponível' }
}

interface Props {
  veiculos: readonly Veiculo[]
  uid: string
  aoEscolher: (veiculoId: string) => void
}

export function EscolhaDoCarro({ veiculos, uid, aoEscolher }: Props) {
  const [busca, setBusca] = useState('')
  const achados = veiculos
    .flatMap(veiculo => {
      // A null situation, which is how an inactive car comes back, yields an empty array and
      // flatMap removes it. The sort then works on the new array, leaving the readonly prop
      // untouched, and cars of equal rank keep the order they came in.
      const situacao = situacaoParaQuemDirige(veiculo, uid)
      return situacao && textoCasa(busca, veiculo.placa, veiculo.modelo, veiculo.marca) ? [{ veiculo, situacao }] : []
    })
    .sort((a, b) => ORDEM.indexOf(a.situacao.qual) - ORDEM.indexOf(b.situacao.qual))

  return (
    <div className="flex flex-col gap-3">
      <div className="flex flex-wrap gap-2">
        <CaixaDeBusca valor={busca} aoMudar={setBusca} placeholder="Buscar pela placa ou pelo modelo" />
        <BotaoDoQrDoCarro veiculos={veiculos} aoAchar={aoEscolher} />
      </div>
      {achados.length === 0 && (
        <MensagemVazia
          message={busca ? 'Nenhum carro com esta placa ou modelo.' : 'A frota ainda não tem carros.'}
          aoLimpar={busca ? () => setBusca('') : undefined}
        />
      )}
      <ListaLonga itens={achados} idDe={({ veiculo }) => veiculo.id} className="grid gap-2 pb-2 sm:grid-cols-2">
        {({ veiculo, situacao }) => (
          <button
            type="button"
            onClick={() => aoEscolher(veiculo.id)}
            className="alvo flex w-full items-center justify-between gap-3 rounded-lg border border-slate-200 bg-white px-3 py-2.5 text-left hover:border-marca-400 hover:bg-marca-50"
          >
            <span className="min-w-0">
              <span className="block font-semibold text-slate-900 tabular-nums">{veiculo.placa || 'Sem placa'}</span>
              <span className="block truncate text-sm text-slate-600">{veiculo.modelo}</span>
            </span>
            <Selo tom={situacao.tom}>{situacao.texto}</Selo>
          </button>
        )}
      </ListaLonga>
    </div>
  )
}
