/*
 * Asks for the dashboard reading of a vehicle: typed kilometres plus one photo. The reading
 * belongs to the parent, and each edit sends back a whole new object through aoMudar; only the
 * open or closed state of the camera lives here. A reading below the minimum raises a visible
 * warning but is still passed up, so refusing it is left to the caller.
 */
import { Camera, Trash2 } from 'lucide-react'
import { useState } from 'react'
import type { PosicaoDoAparelho } from '@/data/mapa/posicao'
import { soDigitos } from '@/data/texto/basico'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Botao } from '@/data/ui/pagina/Botao'
import { comMilhares } from '@/frota/regras/valores'
import { CameraDeCampo } from '../checklists/camera/CameraDeCampo'

/**
 * Digits past the seventh are cut, so the highest reading that can be typed is 9,999,999.
 */
const ALGARISMOS = 7

export interface LeituraDoPainel {
  /**
   * Null means nothing typed, which is different from a typed 0.
   */
  km: number | null
  /** A foto ainda no aparelho, como "data:". */
  foto: string | null
}

/**
 * One object shared as the starting value, so it must not be mutated; edits here spread it into a
 * new one.
 */
export const PAINEL_VAZIO: LeituraDoPainel = { km: null, foto: null }

/**
 * Props that the component doesn't destructure by name (local, extra and obterGeo) are spread onto
 * the camera, so a new prop added here reaches it too unless it is picked out first.
 */
interface Props {
  momento: 'inicio' | 'fim'
  placa: string
  /**
   * With null there is no hint or distance, and the placeholder shows a sample number.
   */
  kmMinimo: number | null
  /** O lugar e a linha a mais que vão escritos na foto. */
  local: string
  extra?: string
  obterGeo: () => PosicaoDoAparelho | null
  valor: LeituraDoPainel
  aoMudar: (valor: LeituraDoPainel) => void
}

const MOMENTOS = {
  inicio: { titulo: 'Painel ao começar', km: 'Último registrado' },
  fim: { titulo: 'Painel ao terminar', km: 'No começo da rota' },
}

/** Os km do painel, digitados, e a foto que os mostra. */
export function CampoDoPainel({ momento, placa, kmMinimo, valor, aoMudar, ...foto }: Props) {
  const [fotografando, setFotografando] = useState(false)
  const { titulo, km: deOnde } = MOMENTOS[momento]
  // Null until both numbers exist. With a minimum of 45210, typing 45290 gives 80 km driven, while
  // 45000 gives -210 and brings up the warning instead.
  const rodou = kmMinimo !== null && valor.km !== null ? valor.km - kmMinimo : null

  const escreverKm = (texto: string) => {
    // The field shows the number already formatted by comMilhares, so everything but the digits
    // has to go before it is parsed again.
    const algarismos = soDigitos(texto).slice(0, ALGARISMOS)
    // An emptied field must become null here, since Number('') would record 0 km.
    aoMudar({ ...valor, km: algarismos ? Number(algarismos) : null })
  }

  return (
    <section className="flex flex-col gap-3">
      <h4 className="text-sm font-semibold text-slate-900">{[titulo, placa].filter(Boolean).join(' · ')}</h4>
      <CampoForm
        label="Quilometragem do painel"
        required
        hint={
          kmMinimo !== null && (
            <>
              {deOnde}: <b>{comMilhares(kmMinimo)} km</b>
              {rodou !== null && rodou >= 0 && ` · rodou ${comMilhares(rodou)} km`}
              {rodou !== null && rodou < 0 && <span className="text-red-700"> — confira o painel</span>}
            </>
          )
        }
      >
        <CampoTexto
          inputMode="numeric"
          autoComplete="off"
          value={valor.km === null ? '' : comMilhares(valor.km)}
          aoMudar={escreverKm}
          placeholder={kmMinimo === null ? '45210' : String(kmMinimo)}
          className="max-w-48 text-lg font-semibold tabular-nums"
        />
      </CampoForm>
      {valor.foto ? (
        <div className="flex flex-wrap items-center gap-3">
          <img src={valor.foto} alt="Foto do painel" className="h-20 w-28 rounded-md object-cover" />
          <span className="text-sm text-emerald-800">Foto do painel tirada</span>
          <Botao variante="secundario" onClick={() => setFotografando(true)}>
            Tirar de novo
          </Botao>
          <Botao
            variante="fantasma"
            icone={<Trash2 aria-hidden size={16} />}
            aria-label="Apagar a foto do painel"
            onClick={() => aoMudar({ ...valor, foto: null })}
          >
            Apagar
          </Botao>
        </div>
      ) : (
        <div>
          <Botao
            variante="secundario"
            icone={<Camera aria-hidden size={20} />}
            className="min-h-14 w-full"
            onClick={() => setFotografando(true)}
          >
            Fotografar o painel *
          </Botao>
          <p className="mt-1 text-xs text-slate-600">Obrigatória: a foto mostra a quilometragem.</p>
        </div>
      )}
      {fotografando && (
        <CameraDeCampo
          {...foto}
          titulo={`${titulo} a rota`}
          maximo={1}
          aoTerminar={([tirada = null]) => {
            // The camera hands over a list and only its first photo is kept. An empty list falls
            // to null, which also clears a photo taken earlier.
            aoMudar({ ...valor, foto: tirada })
            setFotografando(false)
          }}
          aoFechar={() => setFotografando(false)}
        />
      )}
    </section>
  )
}
