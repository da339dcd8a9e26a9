// @vitest-environment happy-dom

import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { renderHook, waitFor } from '@testing-library/react'
import { expect, test } from 'vitest'
import type { Ocorrencia } from '@/afastamentos/tipos'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { useAusenciasDoVale } from './useAusenciasDoVale'

const servidor = await abrirServidorDosTestes()
const gravar = (caminho: string, dados: object) => servidor.banco.mesclar(`orgs/${AMBIENTE_DE_TESTE}/${caminho}`, dados)

test('o motivo que o RH corrige muda os vales que o Financeiro tem à vista', async () => {
  const falta = { id: 'f', funcionarioId: 'ana', data: '2026-06-21', status: 'Falta' } as Ocorrencia
  // Built outside the hook callback, so rerenders pass the same array and the memo inside the hook
  // holds.
  const ausencias = [falta]
  await gravar('funcionarios/ana', { nome: 'Ana', admissao: '2026-01-05' })
  await gravar('ocorrencias/f', falta)
  await gravar('ocorrencias_detalhe/f', { ...falta, motivo: 'suspensao' })
  await entrarNoTeste(servidor, 'Financeiro')
  const { result } = renderHook(() => useAusenciasDoVale('2026-06', ausencias), { wrapper: AuthProvider })
  // Polls until the asynchronous answer arrives, and compares vr alone.
  const comVr = (vr: boolean) =>
    waitFor(() => expect(result.current?.efeitos).toMatchObject({ ana: { '2026-06-21': { vr } } }))
  await comVr(true)
  // Merges a new reason into the detail document; the absence given to the hook keeps its status
  // and date, so its question stays the same.
  await gravar('ocorrencias_detalhe/f', { motivo: 'atestado' })
  // With that question unchanged, the focus event gives the hook an occasion to read again.
  window.dispatchEvent(new Event('focus'))
  await comVr(false)
})
