// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { beforeEach, expect, test, vi } from 'vitest'
import { copiaLocalDaFoto } from '@/data/fotos/filaDeFotos'
import { lerVeiculo } from '../regras/veiculo'
import { completarVistoria, finalidadeVazia, vistoriaEmBranco } from '../regras/vistoria'
import { juntarFotoDaParte } from './preencher'
import { useVistoriaAMeio } from './useVistoriaAMeio'

// Keeps the rest of the module and replaces only the compression, so an empty file is enough as a
// photo.
vi.mock('@/data/aparelho/fotos', async original => ({
  ...(await original<object>()),
  comprimirFoto: async () => 'data:image/jpeg;base64,/9j/',
}))

// The same person and organisation that `abrir` uses by default.
vi.mock('@/data/offline/quemEstaAqui', () => ({ quemEstaAqui: () => ({ uid: 'ana', ambiente: 'alfa' }) }))

// Drafts are kept in localStorage, and one left by an earlier test would be resumed by the next.
beforeEach(() => localStorage.clear())

const doCarro = (veiculoId: string) => ({ ...vistoriaEmBranco('Retirada'), veiculoId })
interface Aparelho {
  registradas?: string[]
  uid?: string
  /** Quem levou ou devolveu o carro depois de se começar. */
  levou?: string
}
/**
 * Each call mounts the hook anew, as a reopened page would, and reads the saved draft on its first
 * render. The date in 2999 is later than any start, so with `levou` only the person decides
 * whether the draft still counts.
 */
function abrir(inicial = doCarro('c1'), { registradas = [], uid = 'ana', levou }: Aparelho = {}) {
  const ultimaVistoria = levou ? { id: 'r', tipo: 'Devolução', em: '2999-01-01T12:00:00Z', motoristaUid: levou } : null
  const carros = [{ veiculo: lerVeiculo({ ultimaVistoria }, 'c1'), anterior: null }]
  return renderHook(() => useVistoriaAMeio({ inicial, orgId: 'alfa', uid, carros, registradas: new Set(registradas) }))
    .result
}
const foto = new File([], 'foto.jpg')

/**
 * The photo's path has to be joined to the form, because giving up discards just the photos the
 * form lists. The first `mudar` sets the start time, without which no draft is saved; `act` lets
 * the saving effect run before the next step.
 */
async function comecar() {
  const vistoria = abrir()
  const { caminho } = await vistoria.current.fotos.tirar('capo', foto)
  act(() => vistoria.current.mudar(form => completarVistoria(juntarFotoDaParte(form, 'capo', caminho), null)))
  return { vistoria, caminho }
}

test('a página cai a meio: as partes e as fotos voltam, a quem as fez e no mesmo carro', async () => {
  const { vistoria, caminho } = await comecar()
  const { form, vistoriaId } = vistoria.current
  const deVolta = abrir()
  // An equal id shows the draft was resumed, since a fresh start draws a new one.
  expect(deVolta.current).toMatchObject({ vistoriaId, form, mexeu: true })
  expect(await copiaLocalDaFoto(caminho)).toMatch(/^data:/)
  expect(abrir(doCarro('c1'), { levou: 'ana' }).current.vistoriaId).toBe(vistoriaId)
  // Another car or person looks under another key. In the last two the draft is found but set
  // aside: someone else had the car, or it was already registered.
  for (const outra of [
    abrir(doCarro('c2')),
    abrir(doCarro('c1'), { uid: 'bia' }),
    abrir(doCarro('c1'), { levou: 'bia' }),
    abrir(doCarro('c1'), { registradas: [vistoriaId] }),
  ])
    expect(outra.current).toMatchObject({ form: { partes: {} }, mexeu: false })

  // Ir a outro carro e voltar não perde nada; a missão que a abre agora é a que vale.
  act(() => deVolta.current.passarPara(doCarro('c2')))
  expect(deVolta.current.form.partes).toEqual({})
  const finalidade = finalidadeVazia('escolta')
  // The saved draft had no escort, yet the purpose given on opening wins.
  act(() => deVolta.current.passarPara({ ...doCarro('c1'), finalidade }))
  expect(deVolta.current).toMatchObject({ vistoriaId, form: { partes: form.partes, finalidade } })
})

test('quem desiste larga também as fotos; uma retirada que vira devolução continua a mesma', async () => {
  const { vistoria, caminho } = await comecar()
  const { vistoriaId, form } = vistoria.current
  expect(await copiaLocalDaFoto(caminho)).toMatch(/^data:/)
  // The draft moves from the 'Retirada' key to the 'Devolução' one, keeping its id.
  act(() => vistoria.current.trocarTipo({ ...form, tipo: 'Devolução' }))
  expect(abrir().current.mexeu).toBe(false)
  const devolucao = abrir({ ...doCarro('c1'), tipo: 'Devolução' })
  expect(devolucao.current).toMatchObject({ vistoriaId, mexeu: true })
  act(() => devolucao.current.desistir())
  expect(localStorage).toHaveLength(0)
  // Discarding isn't awaited by `desistir`, hence the polling.
  await expect.poll(() => copiaLocalDaFoto(caminho)).toBeNull()
})
