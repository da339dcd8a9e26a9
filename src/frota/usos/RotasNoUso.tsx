/*
 * Lists the visit routes tied to one checkout of a vehicle and closes with a line comparing their
 * kilometres with the panel's. `RotasNoUso` reads the executions, `rotasDoUso` turns them into
 * rows, and `conferirKmDoUso` gives the total, the warning and the tone. Each row is drawn by
 * `Rota`, which uses `Leitura` for the panel photos at either end.
 */
import { onde } from '@nuvem/cliente/banco'
import { horaDoInstante } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { FotoGuardada } from '@/data/fotos/FotoGuardada'
import { useCollection } from '@/data/leituras/ganchos'
import { juntarClasses } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { formatarKm } from '../regras/valores'
import { conferirKmDoUso, type LinhaDaRotaNoUso, type PainelDaRota } from './kmDasRotas'
import { rotasDoUso } from './rotasDoUso'
import { kmEmTexto } from './textos'

/**
 * Keyed by the `tom` that `conferirKmDoUso` returns, so a new tone there needs an entry here.
 */
const TONS = { neutro: 'text-slate-600', atencao: 'text-amber-800', ok: 'text-emerald-700' }

/**
 * A route may have a photo at only one end; the missing end draws nothing, so the caller passes
 * both without checking.
 */
function Leitura({ painel, titulo, verbo }: { painel: PainelDaRota | null; titulo: string; verbo: string }) {
  if (!painel) return null
  const km = kmEmTexto(painel.km)
  return (
    <span className="flex items-center gap-2">
      <FotoGuardada caminho={painel.foto} alt={`${titulo} — ${km}`} className="size-12" />
      {verbo} com {km}
    </span>
  )
}

function Rota({ rota }: { rota: LinhaDaRotaNoUso }) {
  const { rotaNome, data, iniciadaEm, finalizadaEm, supervisorNome, postos, postosCompletos, kmGps, kmPainel } = rota
  // With 5 of 5 stops done the count is green; with 3 of 5 it is amber.
  const inteira = postosCompletos === postos
  return (
    <li className="flex flex-col gap-1">
      <span className="flex flex-wrap gap-x-3">
        <b className="font-medium">{rotaNome}</b>
        <span className="text-slate-600 tabular-nums">
          {diaBr(data)}, {horaDoInstante(iniciadaEm)}
          {finalizadaEm && `–${horaDoInstante(finalizadaEm)}`}
        </span>
        <span className="text-slate-600">{supervisorNome}</span>
        <span className={inteira ? 'text-emerald-700' : 'text-amber-800'}>
          {postosCompletos}/{postos} postos
        </span>
        <span className="tabular-nums">{formatarKm(kmGps)} pelo GPS</span>
        {kmPainel !== null && <span className="tabular-nums">{formatarKm(kmPainel)} pelo painel</span>}
      </span>
      {(rota.painelInicio || rota.painelFim) && (
        <span className="flex flex-wrap gap-4 text-slate-600">
          <Leitura painel={rota.painelInicio} titulo="Painel ao começar" verbo="começou" />
          <Leitura painel={rota.painelFim} titulo="Painel ao terminar" verbo="terminou" />
        </span>
      )}
    </li>
  )
}

interface Props {
  /**
   * Compared with the `retiradaId` field of the executions, which is what ties a route to this
   * use.
   */
  retiradaId: string
  /**
   * Null when there is no panel distance; the closing line then gives only the GPS total.
   */
  kmPainel: number | null
}

/** As rotas de visita que se fizeram com o carro, entre a retirada e a devolução. */
export function RotasNoUso({ retiradaId, kmPainel }: Props) {
  const { data, carregando, erro } = useCollection('visitas_execucoes', onde('retiradaId', '==', retiradaId))
  // Comes before the empty check, so a failed read is not taken for a use without routes.
  if (erro) return <Aviso>Não consegui ler as rotas de visita deste uso agora ({erro.message}).</Aviso>
  // The whole section, title included, stays out while loading and when there are no routes.
  if (carregando || !data.length) return null
  const rotas = rotasDoUso(data)
  const { kmRotas, aviso, tom } = conferirKmDoUso(kmPainel, rotas)
  // Says that the kilometres agree, so it is shown only when `aviso` is empty. The null case makes
  // no such statement, having nothing to compare.
  const bate =
    kmPainel === null
      ? `Rotas: ${formatarKm(kmRotas)} pelo GPS.`
      : `Painel: ${formatarKm(kmPainel)} · rotas: ${formatarKm(kmRotas)} — o km do uso bate com as rotas de visita.`
  return (
    <section>
      <h4 className="mb-1 text-xs font-semibold text-slate-600">Rotas de visita feitas neste uso</h4>
      <ul className="flex flex-col gap-2">
        {rotas.map(rota => (
          <Rota key={rota.execId} rota={rota} />
        ))}
      </ul>
      <p className={juntarClasses('mt-2', TONS[tom])}>{aviso || bate}</p>
    </section>
  )
}
