import { noServidor } from '@nuvem/cliente/funcoes'
import { useState } from 'react'
import { hoje } from '@/data/calendario/fuso'
import { mesBr } from '@/data/calendario/textos'
import { pluralizar } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Confirmacao } from '@/data/ui/janelas/Confirmacao'
import { perguntar } from '@/data/ui/janelas/perguntas'
import { type Vencimentos, VencimentosPassados } from '../central/aFaturar/VencimentosPassados'
import { competenciaDaFatura } from '../fatura/faturaNoTempo'
import type { Fatura } from '../tipos'
import { PREVISTAS_POR_PERGUNTA } from './resultadoDaEmissao'
import type { AntesDeEmitir } from './servidor/antesDeEmitir.funcao'

const antesDeEmitir = noServidor<typeof import('./servidor/antesDeEmitir.funcao')>('antesDeEmitir')

export type NomeDoCliente = (id: string) => string | undefined

type Lida = AntesDeEmitir & { fatura: Fatura }

export type AntesDeCada = ReadonlyMap<string, AntesDeEmitir>

export async function lerAntesDeEmitir(faturas: readonly Fatura[]): Promise<AntesDeCada> {
  const antes = new Map<string, AntesDeEmitir>()
  for (let i = 0; i < faturas.length; i += PREVISTAS_POR_PERGUNTA) {
    const parte = faturas.slice(i, i + PREVISTAS_POR_PERGUNTA)
    const { previstas } = await antesDeEmitir({ faturaIds: parte.map(({ id }) => id) })
    for (const uma of previstas) antes.set(uma.faturaId, uma)
  }
  return antes
}

const nasceVencida = ({ jaPaga, dataVencimento }: AntesDeEmitir): boolean =>
  !jaPaga && !!dataVencimento && dataVencimento < hoje()

/**
 * Quem emite fora da lista do mês não leu o que ela mostra ao lado de cada linha. Só se abre se houver o que ler; responde os outros
 * vencimentos que se deram, por fatura, ou nulo a quem desistiu.
 */
export async function perguntarAntesDeEmitir(
  faturas: readonly Fatura[],
  antes: AntesDeCada,
  nomeDoCliente: NomeDoCliente,
): Promise<Vencimentos | null> {
  const porLer = faturas.flatMap(fatura => {
    const uma = antes.get(fatura.id)
    return uma && (uma.avisos.length || nasceVencida(uma)) ? { ...uma, fatura } : []
  })
  if (!porLer.length) return new Map()
  return perguntar<Vencimentos | null>(null, responder => (
    <Pergunta quantas={faturas.length} porLer={porLer} nomeDoCliente={nomeDoCliente} responder={responder} />
  ))
}

interface Props {
  quantas: number
  porLer: readonly Lida[]
  nomeDoCliente: NomeDoCliente
  responder: (vencimentos: Vencimentos | null) => void
}

function Pergunta({ quantas, porLer, nomeDoCliente, responder }: Props) {
  const [vencimentos, setVencimentos] = useState<Vencimentos>(new Map())
  const comAvisos = porLer.filter(({ avisos }) => avisos.length)
  return (
    <Confirmacao
      pedido={{
        titulo: quantas === 1 ? 'Emitir esta fatura?' : `Emitir ${pluralizar(quantas, 'fatura', 'faturas')}?`,
        confirmar: 'Emitir',
      }}
      responder={emitir => responder(emitir ? vencimentos : null)}
    >
      <div className="flex flex-col gap-3">
        {comAvisos.map(({ fatura, avisos }) => (
          <Aviso key={fatura.id}>
            <p className="font-semibold">
              {nomeDoCliente(fatura.clienteId) ?? 'Sem cliente'} · {mesBr(competenciaDaFatura(fatura))}
            </p>
            {avisos.map(aviso => (
              <p key={aviso}>{aviso}</p>
            ))}
          </Aviso>
        ))}
        <VencimentosPassados
          linhas={porLer.map(({ fatura, dataPrevista, dataVencimento, jaPaga }) => ({
            item: {
              chave: fatura.id,
              clienteId: fatura.clienteId,
              competencia: competenciaDaFatura(fatura),
              dataPrevista,
              dataVencimento,
              jaPaga,
            },
            emitivel: true,
          }))}
          vencimentos={vencimentos}
          aoMudar={setVencimentos}
          central={{ hoje: hoje(), nomes: { cliente: (id = '') => nomeDoCliente(id) } }}
        />
      </div>
    </Confirmacao>
  )
}
