/*
 * Shows the top strip of the wall: logo, name, date, clock and either a full-attendance badge or a
 * lost-connection notice. Time and live attendance come from the panel context, and the server
 * state from its own hook. The two badges exclude each other, because attendance figures are
 * hidden while there is no connection.
 */
import { FUSO_DO_NEGOCIO } from '@nuvem/comum/fuso'
import { CircleCheck, WifiOff } from 'lucide-react'
import { horaDoInstante } from '@/data/calendario/fuso'
import { useTemServidor } from '@/data/offline/useTemServidor'
import { comInicialMaiuscula } from '@/data/texto/basico'
import { usePainel } from '../quadro/chao/usePainel'

/**
 * Uses the business time zone, so a television set to another zone still shows the right day.
 */
const DATA = new Intl.DateTimeFormat('pt-BR', {
  weekday: 'long',
  day: '2-digit',
  month: 'long',
  timeZone: FUSO_DO_NEGOCIO,
})

const SELO =
  'flex shrink-0 items-center gap-2 rounded-full border border-(--tv-borda) bg-(--tv-cartao) px-4 py-1.5 text-base'

interface Props {
  nome: string
  /**
   * An empty string leaves the image out.
   */
  logo: string
  rotulo: string
  /** Se cabe dizer aqui que todos os postos estão completos. */
  comPresenca: boolean
}

export function CabecalhoDaTv({ nome, logo, rotulo, comPresenca }: Props) {
  const { agora, aoVivo } = usePainel()
  // A parede fica horas sozinha, e o relógio dela anda mesmo sem receber nada.
  const temServidor = useTemServidor()
  // Requires someone to be expected by now; otherwise a morning before the first shift would
  // announce 0/0 as complete. It stays falsy while the live data has not arrived.
  const completa = comPresenca && aoVivo?.completo && aoVivo.geral.esperadosAteAgora > 0
  return (
    <header className="flex items-center gap-4 px-4 pt-3 pb-2 text-(--tv-texto)">
      {logo && <img src={logo} alt="" className="h-12 max-w-48 shrink-0 object-contain" />}
      <div className="min-w-0 flex-1">
        <h1 className="truncate text-2xl font-semibold">{nome || 'Operação'}</h1>
        <p className="truncate text-base text-(--tv-texto2)">
          {comInicialMaiuscula(DATA.format(agora))}
          {rotulo && ` · ${rotulo}`}
        </p>
      </div>
      {temServidor && completa && (
        <span className={`${SELO} max-lg:hidden`}>
          <CircleCheck aria-hidden size={18} className="text-(--tv-bom)" />
          <span>
            Todos os postos completos ·{' '}
            <b>
              {aoVivo.geral.bateram}/{aoVivo.geral.esperadosAteAgora}
            </b>
          </span>
        </span>
      )}
      {!temServidor && (
        <span role="status" className={SELO}>
          <WifiOff aria-hidden size={18} className="text-(--tv-atencao)" /> Sem conexão
        </span>
      )}
      <time className="shrink-0 text-4xl font-semibold tabular-nums">{horaDoInstante(agora)}</time>
    </header>
  )
}
