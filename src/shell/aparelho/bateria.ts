import { type Bateria, ehAplicativoNativo, lerBateria, ouvirBateriaDoNavegador } from '@nuvem/cliente/aparelho'

export interface LeituraDoAparelho {
  /** De 0 a 100. */
  nivel: number
  carregando: boolean
}

type AoLer = (leitura: LeituraDoAparelho) => void

const ENTRE_LEITURAS_MS = 60_000

const emPorCento =
  (aoLer: AoLer) =>
  ({ nivel, carregando }: Bateria) => {
    const pct = Math.round(nivel * 100)
    if (pct >= 0 && pct <= 100) aoLer({ nivel: pct, carregando: carregando === true })
  }

/** O aplicativo não avisa quando a carga muda: pergunta-se de tempos em tempos. */
function lerBateriaNoApp(aoLer: AoLer): () => void {
  let parou = false
  const ler = () =>
    lerBateria().then(
      bateria => parou || emPorCento(aoLer)(bateria),
      () => {},
    )
  void ler()
  const relogio = setInterval(ler, ENTRE_LEITURAS_MS)
  return () => {
    parou = true
    clearInterval(relogio)
  }
}

/** Onde o aparelho não diz a carga, nunca há leitura. Devolve como parar. */
export const vigiarBateria = (aoLer: AoLer): (() => void) =>
  ehAplicativoNativo() ? lerBateriaNoApp(aoLer) : ouvirBateriaDoNavegador(emPorCento(aoLer))
