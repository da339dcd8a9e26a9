/*
 * Shows one key for each punch type, in the fixed order of `ORDEM_DAS_BATIDAS`, and reports the
 * pressed type through `aoBater`. Everything about what is allowed, done or next comes from
 * `turno`; nothing is decided or stored here.
 */
import { horaDoInstante } from '@/data/calendario/fuso'
import { juntarClasses } from '@/data/texto/basico'
import { ORDEM_DAS_BATIDAS } from '@/escalas/batidas/tiposDeBatida'
import type { AparenciaDoRelogio } from '../aparencia/aparencia'
import { TeclaDaBatida } from '../aparencia/TeclaDaBatida'
import type { TipoDeBatida } from '../tipos'
import type { TurnoDeQuemBate } from './turnoDeQuemBate'

interface Props {
  turno: TurnoDeQuemBate
  botao: AparenciaDoRelogio['botao']
  aoBater: (tipo: TipoDeBatida) => void
}

/**
 * The order of the tests sets the priority: a type that is both done and next reads "próximo", and
 * a done type shows its time even when it is disabled. An enabled type that is neither gets an
 * empty caption.
 */
function legenda({ feitos, habilitados, proximo }: TurnoDeQuemBate, tipo: TipoDeBatida): string {
  if (tipo === proximo) return 'próximo'
  if (feitos.has(tipo)) return `✓ ${horaDoInstante(feitos.get(tipo))}`
  return habilitados.has(tipo) ? '' : 'aguarda etapa anterior'
}

/**
 * Focus goes to the next punch or, without one, to the first enabled type. With nothing enabled no
 * key takes focus, and the closing message appears under the disabled keys.
 */
export const BotoesDaBatida = ({ turno, botao, aoBater }: Props) => (
  <div className="@container w-full max-w-2xl">
    <div className="grid gap-3 @lg:grid-cols-2 @lg:gap-4">
      {ORDEM_DAS_BATIDAS.map(tipo => (
        <TeclaDaBatida
          key={tipo}
          tipo={tipo}
          botao={botao}
          disabled={!turno.habilitados.has(tipo)}
          // A câmera levou embora o botão que a ligou: quem não a vê ouve aqui que já pode bater.
          autoFocus={tipo === (turno.proximo ?? [...turno.habilitados][0])}
          onClick={() => aoBater(tipo)}
          className={juntarClasses(
            'min-h-18 px-4 py-2 text-xl @lg:min-h-28 @lg:text-2xl',
            'disabled:bg-(--superficie,#e2e8f0) disabled:text-(--textoFraco,#64748b) disabled:opacity-100!',
            tipo === turno.proximo && 'ring-4 ring-(--texto,#0f172a)',
          )}
        >
          <span className="min-w-0 text-left">
            <span className="block break-words">{turno.nomeDe(tipo)}</span>
            <span className="block text-sm font-normal">{legenda(turno, tipo)}</span>
          </span>
        </TeclaDaBatida>
      ))}
    </div>
    {!turno.habilitados.size && (
      <p className="mt-3 text-center text-(--textoSuave,#475569)">
        Turno completo. Uma nova entrada só daqui a alguns minutos.
      </p>
    )}
  </div>
)
