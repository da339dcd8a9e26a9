/*
 * Lists each clock with its current verdict and, below, a collapsible history of past stops. The
 * verdicts come from the clocks and health records passed in by the parent, while the history does
 * its own read of `relogios_episodios`. Both parts format their times against the same `agora`, so
 * the texts agree with one another.
 */
import { limitar, ordenarPor } from '@nuvem/cliente/banco'
import { useCollection } from '@/data/leituras/ganchos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CabecalhoDoCartao } from '@/data/ui/pagina/Cartao'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import type { DispositivoPareado } from '../../tipos'
import { quandoFoi } from '../tempo'
import { SeloDaSaude } from './SeloDaSaude'
import {
  desfechoDaParada,
  type ParadaDoRelogio,
  resumoDasFalhas,
  type SaudeDoRelogio,
  veredictoDoRelogio,
} from './saude'

/**
 * Also caps the number in the history's heading, which counts the loaded stops and not the whole
 * collection.
 */
const PARADAS_MOSTRADAS = 30

/**
 * The latest type, `tipoAtual`, wins over the one the stop opened with. A null outcome means the
 * stop is still open and shows the red text. The notice time is turned round to fit after "aviso
 * às": "hoje às 14:00" becomes "14:00 de hoje", and a text without " às " passes unchanged. The
 * e-mail failure line needs an explicit `ok: false`; a stop with no `avisoAbertura` does not count
 * as a failure.
 */
function Parada({ parada, agora }: { parada: ParadaDoRelogio; agora: number }) {
  const { dispositivoNome, dispositivoId, onde, tipo, tipoAtual, desdeMs, abertoEmMs, falhas, avisoAbertura } = parada
  const resumo = resumoDasFalhas(falhas)
  return (
    <li className="flex flex-col gap-0.5 py-2.5 text-slate-600">
      <div className="flex flex-wrap justify-between gap-x-4">
        <span>
          <span className="font-medium text-slate-900">{dispositivoNome || dispositivoId}</span>
          {onde && ` · ${onde}`}
        </span>
        <span>{desfechoDaParada(parada, agora) ?? <span className="font-medium text-red-700">ainda parado</span>}</span>
      </div>
      <p>
        {(tipoAtual ?? tipo) === 'sem_sinal' ? 'Sem sinal' : 'Ligado e sem batida'} · sem batidas desde{' '}
        {quandoFoi(desdeMs, agora)} · aviso às{' '}
        {quandoFoi(avisoAbertura && abertoEmMs, agora).replace(/^(.+) às (.+)$/, '$2 de $1')}
      </p>
      {resumo && <p>{resumo}</p>}
      {avisoAbertura?.ok === false && (
        <p className="text-amber-800">O e-mail não saiu: {avisoAbertura.motivo || 'motivo não informado'}.</p>
      )}
    </li>
  )
}

/**
 * The query is made on render, even while the details are closed, because the heading needs the
 * count. With no rows, `erro` separates a failed read from an empty history.
 */
function HistoricoDeParadas({ agora }: { agora: number }) {
  const { data, erro } = useCollection(
    'relogios_episodios',
    ordenarPor('abertoEmMs', 'desc'),
    limitar(PARADAS_MOSTRADAS),
  )
  return (
    <details className="mt-2 border-t border-slate-200 pt-2 text-sm">
      <summary className="cursor-pointer py-2 font-medium">Histórico de paradas ({data.length})</summary>
      {!data.length && (
        <p className="text-slate-600">{erro ? 'Não consegui ler as paradas.' : 'Nenhuma parada registrada.'}</p>
      )}
      <ul className="divide-y divide-slate-100">
        {data.map(parada => (
          <Parada key={parada.id} parada={parada} agora={agora} />
        ))}
      </ul>
    </details>
  )
}

/**
 * `saudes` is keyed by clock id. A clock without an entry reads as not yet checked, unless its own
 * record says it is inactive.
 */
interface Props {
  relogios: readonly DispositivoPareado[]
  saudes: ReadonlyMap<string, SaudeDoRelogio>
  semLeitura: boolean
  agora: number
}

/**
 * The detail text and the badge each call `veredictoDoRelogio`, so both must receive the same
 * clock, health and `agora` to agree. `semLeitura` adds a warning without hiding the list.
 */
export const PainelDaSaude = ({ relogios, saudes, semLeitura, agora }: Props) => (
  <SecaoDaPagina>
    <CabecalhoDoCartao
      apoio={
        <>
          Conferido de 15 em 15 minutos contra as batidas das últimas 4 semanas. Quem recebe o aviso:{' '}
          <LinkDeRota to="/app/central-comunicacao">Central de Comunicação</LinkDeRota> (aviso "Relógio de ponto
          parado").
        </>
      }
    >
      Situação dos relógios
    </CabecalhoDoCartao>
    {semLeitura && (
      <Aviso className="mb-2">
        Não consegui ler a situação dos relógios (permissão ou conexão) — ela é de quem cuida dos tablets (Administrador
        e Operacional).
      </Aviso>
    )}
    <ul className="divide-y divide-slate-100 text-sm">
      {relogios.map(relogio => (
        <li key={relogio.id} className="flex flex-wrap items-center justify-between gap-x-4 gap-y-1 py-2">
          <div className="min-w-0 flex-1 basis-64">
            <p className="font-medium">{relogio.nome}</p>
            <p className="text-slate-600">{veredictoDoRelogio(relogio, saudes.get(relogio.id), agora).detalhe}</p>
          </div>
          <SeloDaSaude relogio={relogio} saude={saudes.get(relogio.id)} agora={agora} />
        </li>
      ))}
    </ul>
    <HistoricoDeParadas agora={agora} />
  </SecaoDaPagina>
)
