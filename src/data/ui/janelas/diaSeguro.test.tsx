// @vitest-environment happy-dom
import { act, cleanup, render, screen } from '@testing-library/react'
import { Activity } from 'react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { useHoje } from '../../calendario/useHoje'
import { Gaveta } from './Gaveta'
import { Janela } from './Janela'
import { usePerguntaAoSair } from './usePerguntaAoSair'

// Ten minutes to midnight at UTC-3: the default hora of 00:10 is twenty minutes later, yet another
// day and another year.
beforeEach(() => void vi.useFakeTimers({ now: new Date('2026-12-31T23:50:00-03:00') }))
afterEach(() => {
  cleanup()
  vi.useRealTimers()
})

interface Aberto {
  janela?: boolean
  /** A janela tem algo escrito. */
  escrita?: boolean
  gaveta?: boolean
  porSalvar?: boolean
  /**
   * Hidden through Activity, the forms keep their state but have their effects cleaned up, as if
   * unmounted.
   */
  noutraAba?: boolean
}

const nada = () => {}

function Formularios({ janela = false, escrita = false, gaveta = false, porSalvar = false }: Aberto) {
  // The screen's own unsaved state is kept apart from the two windows, so a row can close its
  // window and still have something to lose.
  usePerguntaAoSair({ alterada: porSalvar, salvando: false })
  return (
    <>
      <Gaveta aberto={gaveta} titulo="Contrato" aoFechar={nada} />
      <Janela open={janela} title="Fatura" alterada={escrita} aoFechar={nada} />
    </>
  )
}

const Dia = () => <output>{useHoje()}</output>

/** `null`: a pessoa saiu da tela. */
const tela = (aberto: Aberto | null) => (
  <>
    <Dia />
    {aberto && (
      <Activity mode={aberto.noutraAba ? 'hidden' : 'visible'}>
        <Formularios {...aberto} />
      </Activity>
    )}
  </>
)

const [VESPERA, HOJE] = ['2026-12-31', '2027-01-01']

// In ve, the first day is read after midnight with naVespera still on screen, and the second once
// depois has been rendered. The third reading is the same for every row, so the test adds it
// itself.
test.each<[nome: string, naVespera: Aberto, depois: Aberto | null, ve: string[], hora?: string]>([
  ['sem nada aberto', {}, {}, [HOJE, HOJE]],
  ['uma janela que se fecha', { janela: true }, {}, [VESPERA, HOJE]],
  ['uma janela esquecida a noite inteira', { janela: true }, { janela: true, escrita: true }, [HOJE, HOJE], '09:00'],
  ['a mesma, com algo escrito', { janela: true, escrita: true }, { janela: true }, [VESPERA, VESPERA], '09:00'],
  ['uma janela que dá lugar a outra', { janela: true }, { gaveta: true }, [VESPERA, VESPERA]],
  ['uma janela por cima de outra, que se fecha', { janela: true, gaveta: true }, { gaveta: true }, [VESPERA, VESPERA]],
  [
    'uma janela que se fecha com a tela por salvar',
    { janela: true, porSalvar: true },
    { porSalvar: true },
    [VESPERA, VESPERA],
  ],
  ['uma tela por salvar, e salva', { porSalvar: true }, {}, [VESPERA, HOJE]],
  ['uma janela que fica noutra aba', { gaveta: true }, { gaveta: true, noutraAba: true }, [VESPERA, HOJE]],
  ['uma janela que some com a sua tela', { janela: true, porSalvar: true }, null, [VESPERA, HOJE]],
])(
  'o dia não vira debaixo de quem preenche, e depois volta a ser o de hoje: %s',
  async (_, naVespera, depois, ve, hora = '00:10') => {
    const { rerender } = render(tela(naVespera))
    const dia = () => screen.getByRole('status').textContent
    vi.setSystemTime(`${HOJE}T${hora}:00-03:00`)
    // Setting the clock fires no timer. These 30 seconds let the ones that fall due run and see
    // the new date.
    act(() => void vi.advanceTimersByTime(30_000))
    const vistos = [dia()]
    // The closing {} renders the forms with nothing open or unsaved, so whatever held the day back
    // in depois has let go by the last reading.
    for (const aberto of [depois, {}]) {
      await act(async () => rerender(tela(aberto)))
      vistos.push(dia())
    }
    expect(vistos).toEqual([...ve, HOJE])
  },
)
