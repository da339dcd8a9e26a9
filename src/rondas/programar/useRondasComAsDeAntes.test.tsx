// @vitest-environment happy-dom
import { colecaoPorCaminho, consulta, lerConsulta, onde } from '@nuvem/cliente/banco'
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { abrirServidorDosTestes, type PapelDeTeste } from '@nuvem/servidor/paraTestes'
import { renderHook, waitFor } from '@testing-library/react'
import type { ReactNode } from 'react'
import { expect, test, vi } from 'vitest'
import { tudoOQueValeu } from '@/data/passado/passado'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { montarRelatorioDeRondas } from '../baseamento/papel/relatorioDeRondas'
import type { ExecucaoRonda, Ronda } from '../tipos'
import { useRondasComAsDeAntes } from './useRondasComAsDeAntes'

const servidor = await abrirServidorDosTestes()
const { banco } = servidor
const RAIZ = 'orgs/alfa'
const dentro = ({ children }: { children: ReactNode }) => <AuthProvider>{children}</AuthProvider>

test('da ronda que passou de um posto a outro do mesmo cliente, ele tira o mesmo papel que o escritório', async () => {
  const checkpoints = [{ id: 'a', nome: 'Praça', lat: -22, lng: -43, raioM: 30, ordem: 1 }]
  const janelasBase = [{ id: 'j', inicio: '08:00', fim: '12:00', pontoIds: ['a'], metaPct: 80 }]
  const ronda = { nome: 'Praça', tipo: 'permanencia', checkpoints, janelasBase }
  // The first client and posto share a marker word, so finding it later in anything the client
  // received shows that another client's days leaked.
  await banco.gravar(`${RAIZ}/rondas/r`, { ...ronda, clienteId: 'segredo', postoId: 'segredo' })
  // valeDesde dates each change: the ronda is cliente-1's at velho from 2 March and at novo from 5
  // March, so the execution of 4 March belongs to velho.
  await banco.atualizar(`${RAIZ}/rondas/r`, { clienteId: 'cliente-1', postoId: 'velho', valeDesde: '2024-03-02' })
  await banco.atualizar(`${RAIZ}/rondas/r`, { postoId: 'novo', valeDesde: '2024-03-05' })
  const as = (hora: string) => `2024-03-04T${hora}:00-03:00`
  // 25 readings 600,000 ms apart run from 08:00 to 12:00 (24 × 10 minutes), at the exact
  // coordinates of the point. They fill the whole window, hence the 100% expected below.
  const trilha = Array.from({ length: 25 }, (_, i) => ({
    lat: -22,
    lng: -43,
    em: new Date(Date.parse(as('08:00')) + i * 600_000).toISOString(),
  }))
  const execucao = {
    id: 'e',
    rondaId: 'r',
    rondaNome: 'Praça',
    clienteId: 'cliente-1',
    postoId: 'velho',
    data: '2024-03-04',
    iniciadaEm: as('08:00'),
    finalizadaEm: as('12:00'),
    status: 'concluida',
    totalCheckpoints: 0,
    passagens: [],
    trilha,
  } as unknown as ExecucaoRonda

  async function rondasDe(papel: PapelDeTeste) {
    const pagina = await entrarNoTeste(servidor, papel)
    const { result, unmount } = renderHook(useRondasComAsDeAntes, { wrapper: dentro })
    // Waits until loading ends with exactly one ronda, since a partial list would give a different
    // paper.
    await waitFor(() => expect(result.current).toMatchObject({ carregando: false, data: [{ id: 'r' }] }))
    unmount()
    return { pagina, rondas: result.current.data }
  }
  // An empty postoId asks for all the client's postos. Otherwise a ronda enters if it was ever at
  // that posto, so velho still finds the one that is now at novo.
  const papelDe = (rondas: readonly Ronda[]) => (postoId: string) =>
    montarRelatorioDeRondas({
      clienteId: 'cliente-1',
      clienteNome: 'Shopping',
      postoId,
      postoNome: postoId,
      inicio: '2024-03-01',
      fim: '2024-03-06',
      horaDe: '00:00',
      horaAte: '23:59',
      rondas: rondas.filter(dela => !postoId || tudoOQueValeu(dela, 'postoId').includes(postoId)),
      execucoes: postoId === 'novo' ? [] : [execucao],
      layout: { empresa: 'Atalaia' },
      fundos: new Map(),
    })
  const doEscritorio = await rondasDe('Admin')
  const doCliente = await rondasDe('Cliente')
  // Date stands still while both sets of papers are built, so a difference between them can only
  // come from the rondas each role received.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() })
  const [certos, seus] = [doEscritorio, doCliente].map(({ rondas }) => ['velho', 'novo', ''].map(papelDe(rondas)))
  vi.useRealTimers()
  expect(seus).toEqual(certos)
  // Index 0 is velho. Without this check, two equally empty papers would also pass.
  expect(seus![0]).toContain('100%')

  // Do tempo em que era de outro, nem o cliente nem o posto lhe chegam, peça-a como a pedir.
  const lidas = await lerConsulta(
    consulta(colecaoPorCaminho(doCliente.pagina.banco, `${RAIZ}/rondas`), onde('clienteId', '==', 'cliente-1')),
  )
  // One document must come back, or the search for the marker word would pass over nothing.
  expect(lidas.docs).toHaveLength(1)
  expect(JSON.stringify([doCliente.rondas, lidas.docs.map(doc => doc.data())])).not.toContain('segredo')
})
