// @vitest-environment happy-dom

import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { cleanup, renderHook, waitFor } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { CARGOS_COM_CBO, fichaPronta } from '../../admissao/paraTestes'
import type { Central } from '../../central/useCentral'
import { empresaPronta } from '../../empregador/paraTestes'
import { gerarAdmissoesEmLote } from './admissoesEmLote'
import { usePessoasDaEmpresa } from './usePessoasDaEmpresa'

const servidor = await abrirServidorDosTestes()
const gravar = (caminho: string, dados: object) =>
  servidor.banco.semGatilhos().gravar(`orgs/${AMBIENTE_DE_TESTE}/${caminho}`, dados)
afterEach(cleanup)

// Follows two people through the hook, then hands the first to the batch. Ana's accepted admission
// and exit both belong to her earlier contract, while Rui left without any S-2200.
test('quem foi readmitido não passa por desligado, e o lote oferece a nova admissão; quem saiu sem ela ainda a deve', async () => {
  const empresa = empresaPronta()
  // Matrícula '7' is the link: the two events below carry it too, and that is how they are
  // recognised as belonging to this earlier contract and not to the current one.
  const desteEmprego = { admissao: '2020-01-10', desligamentoEm: '2025-06-10', matricula: '7' }
  const documentos = { pis: '17033259504', nomeMae: 'Rosa Lima' }
  await gravar('config/dp', { cargos: CARGOS_COM_CBO })
  await gravar('empresas/norte', empresa)
  await gravar('funcionarios/ana', fichaPronta({ ...documentos, contratosAnteriores: [desteEmprego] }))
  // Rui is saved without the pis and nomeMae that Ana receives, and with an exit date, so he
  // reaches the branch for people who left.
  await gravar('funcionarios/rui', fichaPronta({ nome: 'Rui Lima', desligamentoEm: '2026-04-01' }))
  for (const codigo of ['S-2200', 'S-2299'])
    await gravar(`esocial_eventos/${codigo}`, {
      codigo,
      situacao: 'aceito',
      recibo: '1',
      empresaId: 'norte',
      ambiente: 'falso',
      referencia: { funcionarioId: 'ana', matricula: '7' },
      entrada: { dtDeslig: '2025-06-10' },
    })
  await entrarNoTeste(servidor, 'RH')
  // À da Ana, o que faltava já se preencheu fora da ficha.
  const porGerar = ['ana', 'rui'].map(funcionarioId => ({ codigo: 'S-2200', funcionarioId }))
  // The cast is enough because these four fields are all that the hook takes from Central.
  const central = { empresa, empresas: [empresa], ambiente: 'falso', porGerar } as unknown as Central
  const { result } = renderHook(() => usePessoasDaEmpresa(central), { wrapper: AuthProvider })
  await waitFor(() =>
    expect(result.current.pessoas).toMatchObject([
      { grupo: 'prontas', pronto: true },
      { grupo: 'faltando', pronto: false },
    ]),
  )
  const confirmar = vi.fn()
  // Ana's old S-2200 is in the database and is read here; were it taken for the current contract,
  // the batch would only give a notice and `confirmar` would not be called.
  await gerarAdmissoesEmLote({ ...central, confirmar, avisar: vi.fn() }, [result.current.pessoas[0]!.ficha])
  expect(confirmar).toHaveBeenCalledWith(expect.objectContaining({ rotuloDoBotao: 'Gerar 1' }))
})
