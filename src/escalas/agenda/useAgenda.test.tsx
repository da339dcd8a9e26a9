// @vitest-environment happy-dom

import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { act, cleanup, renderHook, waitFor } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { useAgenda } from './useAgenda'

/**
 * One server serves all three tests, and nothing wipes it between them: postos, people and
 * permissions written by one test are still there in the next.
 */
const servidor = await abrirServidorDosTestes()
// Unmounts hooks a test left mounted, so that they don't go on listening while the next test
// writes.
afterEach(cleanup)

test('quem passa a cuidar de outros postos nunca vê o quadro sumir, nem um posto que já não é seu', async () => {
  const postos = ['cais', 'doca', 'farol']
  await Promise.all(postos.map(nome => servidor.banco.gravar(`orgs/alfa/postos/${nome}`, { nome, status: 'Ativo' })))
  await entrarNoTeste(servidor, 'RH')
  const vistos: string[] = []
  const { result } = renderHook(
    () => {
      // The hook runs inside a callback that notes down every render, since a board that vanishes
      // for a single render would be gone again by the time `waitFor` looked.
      const { linhas, postoDe } = useAgenda('2026-12-28', 7, '2026-12-29')
      const ids = linhas?.map(({ posto }) => posto.id).sort()
      // One word per render: 'sumiu' when there are no rows, 'a mais' when some row's posto is no
      // longer in `postoDe`, 'certo' otherwise.
      vistos.push(!ids ? 'sumiu' : ids.every(id => postoDe.has(id)) ? 'certo' : 'a mais')
      return ids
    },
    { wrapper: AuthProvider },
  )
  await waitFor(() => expect(result.current).toEqual(postos))
  // Renders of the first load legitimately have no rows. Emptying the list here leaves only those
  // caused by the permission changes below.
  vistos.length = 0
  for (const postosPermitidos of [['cais', 'doca'], ['cais']]) {
    const limites = { 'permissoes.postosPermitidos': postosPermitidos }
    await act(() => servidor.banco.atualizar(`orgs/alfa/usuarios/${servidor.uids.RH}`, limites))
    await waitFor(() => expect(result.current).toEqual(postosPermitidos))
  }
  // As a set, the number of renders doesn't matter, but one 'sumiu' or 'a mais' among them fails
  // the test.
  expect(new Set(vistos)).toEqual(new Set(['certo']))
})

test('os lugares dos postos de uma empresa que não se vê nunca são vagas, e só aparecem os que têm alguém à vista', async () => {
  const DIA = '2026-12-29'
  const gravar = (caminho: string, dados: object) => servidor.banco.gravar(`orgs/alfa/${caminho}`, dados)
  // Each posto asks for one person every day, so its vacancy count is 1 when nobody is there and 0
  // when someone is.
  const previstos = [{ funcao: 'Vigilante', quantidade: 1, escala: '7x0' }]
  for (const empresaId of ['minha', 'alheia']) await gravar(`contratos/${empresaId}`, { empresaId, status: 'Ativo' })
  // The value is the contract, whose id is the same as its company's. 'avulso' has none, so no
  // company can be found through it.
  const POSTOS = { aberto: 'minha', cheio: 'alheia', emprestado: 'alheia', avulso: '', coberto: 'alheia' }
  for (const [nome, contratoId] of Object.entries(POSTOS))
    await gravar(`postos/${nome}`, { nome, contratoId, status: 'Ativo', previstos })
  // Company first, then posto. Mia belongs to 'minha' but works in a posto of 'alheia'; nei has no
  // lotação and reaches 'coberto' only through the turno written below.
  const pessoas = { leo: ['alheia', 'cheio'], mia: ['minha', 'emprestado'], nei: ['minha', ''] }
  for (const [id, [empresaId, postoId]] of Object.entries(pessoas)) {
    await gravar(`funcionarios/${id}`, { nome: id, cargo: 'Vigilante', status: 'Ativo', empresaId })
    if (postoId) await gravar(`escalas/${id}`, { funcionarioId: id, postoId, status: 'Ativo', tipoJornada: '7x0' })
  }
  const turno = { postoId: 'coberto', data: DIA, funcionarioId: 'nei', origem: 'avulso', estado: 'publicado' }
  await gravar(`turnos/coberto_${DIA}_nei`, turno)
  // Permissions are written before signing in, and each call mounts and unmounts its own hook, so
  // one set of limits doesn't leak into the next measurement.
  const vagasDe = async (empresasPermitidas: string[]) => {
    const permissoes = { empresasPermitidas }
    await servidor.banco.atualizar(`orgs/alfa/usuarios/${servidor.uids.Operacional}`, { permissoes })
    await entrarNoTeste(servidor, 'Operacional')
    const { result, unmount } = renderHook(() => useAgenda(DIA, 1, DIA), { wrapper: AuthProvider })
    await waitFor(() => expect(result.current.linhas).not.toBeNull())
    // Um link abre o dia de qualquer posto.
    expect(result.current.linhaDoPosto('cheio')!.vagos).toBe(0)
    // The postos of the first test are still in the database and would otherwise show up as rows.
    // The rows aren't sorted here, so the expected order is the hook's own.
    const linhas = result.current.linhas!.filter(({ posto }) => posto.id in POSTOS)
    const vagas = linhas.map(({ posto, vagos, celulas }) => [
      posto.id,
      vagos,
      celulas[0]!.pessoas.map(p => p.nome).join(),
    ])
    unmount()
    return vagas
  }
  // An empty list of companies limits nothing: all five postos appear, and leo is seen in 'cheio'.
  expect(await vagasDe([])).toEqual([
    ['aberto', 1, ''],
    ['avulso', 1, ''],
    ['cheio', 0, 'leo'],
    ['coberto', 0, 'Colaborador'],
    ['emprestado', 0, 'mia'],
  ])
  // Limited to 'minha', the empty 'avulso' goes, and so does 'cheio', whose only person is out of
  // view. 'coberto' and 'emprestado' also belong to 'alheia', but stay because nei and mia can be
  // seen there.
  expect(await vagasDe(['minha'])).toEqual([
    ['aberto', 1, ''],
    ['coberto', 0, 'Colaborador'],
    ['emprestado', 0, 'mia'],
  ])
})

test('a agenda mostra a noite do porteiro de férias, sem contrato nenhum, e do jardineiro só os dias em que ele faltaria', async () => {
  const gravar = (caminho: string, dados: object) => servidor.banco.gravar(`orgs/alfa/${caminho}`, dados)
  await gravar('postos/portaria', { nome: 'Portaria', clienteId: 'condominio', status: 'Ativo' })
  await gravar('contratos/jardim', { clienteId: 'parque', status: 'Ativo' })
  const previstos = [{ funcao: 'Jardineiro', quantidade: 1, escala: 'Escala Especial', horaInicio: '08:00' }]
  await gravar('postos/jardim', {
    nome: 'Jardim',
    clienteId: 'parque',
    contratoId: 'jardim',
    status: 'Ativo',
    previstos,
  })
  // The two base days are one day apart, so the nights alternate: nilo has the odd days of
  // December and rui the even ones.
  const aNoite = { tipoJornada: '12x36', horaEntrada: '19:00', horaSaida: '07:00' }
  // Days off are Sunday, Tuesday, Thursday and Saturday, counting from Sunday as 0, which leaves
  // Monday, Wednesday and Friday to work.
  const tresDias = { tipoJornada: 'Escala Especial', diasFolga: [0, 2, 4, 6], horaEntrada: '08:00', horaSaida: '17:00' }
  const escalas = {
    nilo: { postoId: 'portaria', ...aNoite, diaBase: '2026-12-01' },
    rui: { postoId: 'portaria', ...aNoite, diaBase: '2026-12-02' },
    gil: { postoId: 'jardim', ...tresDias },
  }
  for (const [id, escala] of Object.entries(escalas)) {
    const cargo = id === 'gil' ? 'Jardineiro' : 'Porteiro'
    await gravar(`funcionarios/${id}`, { nome: id, cargo, status: 'Ativo' })
    await gravar(`escalas/${id}`, { funcionarioId: id, status: 'Ativo', ...escala })
  }
  await entrarNoTeste(servidor, 'RH')
  // The first test left this same user limited to 'cais', which would hide both postos used here.
  await servidor.banco.atualizar(`orgs/alfa/usuarios/${servidor.uids.RH}`, { permissoes: {} })
  const { result } = renderHook(() => useAgenda('2026-12-07', 7, '2026-12-02'), { wrapper: AuthProvider })
  // One digit per day, from Monday 7 to Sunday 13 December. While the posto has no row the result
  // is undefined, and `waitFor` tries again.
  const vagas = (posto: string) =>
    result.current
      .linhaDoPosto(posto)
      ?.celulas.map(({ vagos }) => vagos)
      .join('')
  // The full board has to be seen first; otherwise the vacancies below could have been there
  // before any absence.
  await waitFor(() => expect([vagas('portaria'), vagas('jardim')]).toEqual(['0000000', '0000000']))

  await gravar('ferias/nilo', { funcionarioId: 'nilo', inicio: '2026-11-30', fim: '2026-12-29', status: 'Programada' })
  const doente = { funcionarioId: 'gil', data: '2026-12-07', dataFim: '2026-12-13' }
  await gravar('ocorrencias/gil', { ...doente, status: 'Atestado' })
  // Nilo's holiday opens his nights of the 7th, 9th, 11th and 13th, hence 1010101. Gil's
  // certificate spans all seven days but opens only the three he would work, hence 1010100.
  await waitFor(() => expect([vagas('portaria'), vagas('jardim')]).toEqual(['1010101', '1010100']))
  const turno = { postoId: 'portaria', data: '2026-12-07', funcionarioId: 'ivo', horario: '19:00–07:00' }
  await gravar('turnos/ivo', { ...turno, origem: 'avulso', estado: 'publicado' })
  // Ivo's turno fills the 7th alone, so only the first digit drops to 0.
  await waitFor(() => expect(vagas('portaria')).toBe('0010101'))
})
