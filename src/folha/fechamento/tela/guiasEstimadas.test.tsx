// @vitest-environment happy-dom

import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { renderHook, waitFor } from '@testing-library/react'
import { expect, test } from 'vitest'
import type { Empresa } from '@/cadastro/tipos'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { useFechamentoDoMes } from './useFechamentoDoMes'

const servidor = await abrirServidorDosTestes()
const gravar = (caminho: string, dados: object) =>
  servidor.banco.semGatilhos().gravar(`orgs/${AMBIENTE_DE_TESTE}/${caminho}`, dados)

test('a estimativa de um mês conta a complementar que o retifica, paga só no seguinte', async () => {
  const doMes = { competencia: '2026-05', empresaId: 'e1' }
  const encargos = { inssCentavos: 5_47, inssPatronalCentavos: 12_17, fgtsCentavos: 4_87, irrfCentavos: 0 }
  const paga = { ...doMes, pagamentoEm: '2026-06-20' }
  await gravar('funcionarios/ana', { nome: 'Ana', empresaId: 'e1' })
  await gravar('folhas_fechadas/2026-05__e1', { ...doMes, linhasGuardadas: { total: 0 } })
  await gravar('folhas_complementares/c', {
    ...paga,
    ...{ canceladaEm: null, opcaoEsocial: 'retificar', linhasGuardadas: { versao: 'v', total: 1 } },
  })
  await gravar('folhas_complementares_linhas/l', { ...paga, registroId: 'c', versao: 'v', linha: encargos })
  await entrarNoTeste(servidor, 'RH')
  const empresa = { id: 'e1', nome: 'Alfa' } as Empresa
  const { result } = renderHook(() => useFechamentoDoMes('2026-05', empresa), { wrapper: AuthProvider })
  await waitFor(() =>
    expect(result.current.guias?.guias).toMatchObject({
      dctfweb: { previdenciaCentavos: 17_64 },
      fgtsCentavos: 4_87,
    }),
  )
})
