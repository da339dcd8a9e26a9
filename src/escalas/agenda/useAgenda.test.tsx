// @vitest-environment happy-dom

import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { act, cleanup, renderHook, waitFor } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { useAgenda } from './useAgenda'

const servidor = await abrirServidorDosTestes()
afterEach(cleanup)

test('quem passa a cuidar de outros postos nunca vê o quadro sumir, nem um posto que já não é seu', async () => {
  const postos = ['cais', 'doca', 'farol']
  await Promise.all(postos.map(nome => servidor.banco.gravar(`orgs/alfa/postos/${nome}`, { nome, status: 'Ativo' })))
  await entrarNoTeste(servidor, 'RH')
  const vistos: string[] = []
  const { result } = renderHook(
    () => {
      const { linhas, postoDe } = useAgenda('2026-12-28', 7, '2026-12-29')
      const ids = linhas?.map(({ posto }) => posto.id).sort()
      vistos.push(!ids ? 'sumiu' : ids.every(id => postoDe.has(id)) ? 'certo' : 'a mais')
      return ids
    },
    { wrapper: AuthProvider },
  )
  await waitFor(() => expect(result.current).toEqual(postos))
  vistos.length = 0
  for (const postosPermitidos of [['cais', 'doca'], ['cais']]) {
    const limites = { 'permissoes.postosPermitidos': postosPermitidos }
    await act(() => servidor.banco.atualizar(`orgs/alfa/usuarios/${servidor.uids.RH}`, limites))
    await waitFor(() => expect(result.current).toEqual(postosPermitidos))
  }
  expect(new Set(vistos)).toEqual(new Set(['certo']))
})

test('os lugares dos postos de uma empresa que não se vê nunca são vagas, e só aparecem os que têm alguém à vista', async () => {
  const DIA = '2026-12-29'
  const gravar = (caminho: string, dados: object) => servidor.banco.gravar(`orgs/alfa/${caminho}`, dados)
  const previstos = [{ funcao: 'Vigilante', quantidade: 1, escala: '7x0' }]
  for (const empresaId of ['minha', 'alheia']) await gravar(`contratos/${empresaId}`, { empresaId, status: 'Ativo' })
  const POSTOS = { aberto: 'minha', cheio: 'alheia', emprestado: 'alheia', avulso: '', coberto: 'alheia' }
  for (const [nome, contratoId] of Object.entries(POSTOS))
    await gravar(`postos/${nome}`, { nome, contratoId, status: 'Ativo', previstos })
  const pessoas = { leo: ['alheia', 'cheio'], mia: ['minha', 'emprestado'], nei: ['minha', ''] }
  for (const [id, [empresaId, postoId]] of Object.entries(pessoas)) {
    await gravar(`funcionarios/${id}`, { nome: id, cargo: 'Vigilante', status: 'Ativo', empresaId })
    if (postoId) await gravar(`escalas/${id}`, { funcionarioId: id, postoId, status: 'Ativo', tipoJornada: '7x0' })
  }
  const turno = { postoId: 'coberto', data: DIA, funcionarioId: 'nei', origem: 'avulso', estado: 'publicado' }
  await gravar(`turnos/coberto_${DIA}_nei`, turno)
  const vagasDe = async (empresasPermitidas: string[]) => {
    const permissoes = { empresasPermitidas }
    await servidor.banco.atualizar(`orgs/alfa/usuarios/${servidor.uids.Operacional}`, { permissoes })
    await entrarNoTeste(servidor, 'Operacional')
    const { result, unmount } = renderHook(() => useAgenda(DIA, 1, DIA), { wrapper: AuthProvider })
    await waitFor(() => expect(result.current.linhas).not.toBeNull())
    // Um link abre o dia de qualquer posto.
    expect(result.current.linhaDoPosto('cheio')!.vagos).toBe(0)
    const linhas = result.current.linhas!.filter(({ posto }) => posto.id in POSTOS)
    const vagas = linhas.map(({ posto, vagos, celulas }) => [
      posto.id,
      vagos,
      celulas[0]!.pessoas.map(p => p.nome).join(),
    ])
    unmount()
    return vagas
  }
  expect(await vagasDe([])).toEqual([
    ['aberto', 1, ''],
    ['avulso', 1, ''],
    ['cheio', 0, 'leo'],
    ['coberto', 0, 'Colaborador'],
    ['emprestado', 0, 'mia'],
  ])
  expect(await vagasDe(['minha'])).toEqual([
    ['aberto', 1, ''],
    ['coberto', 0, 'Colaborador'],
    ['emprestado', 0, 'mia'],
  ])
})
