// @vitest-environment happy-dom

import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { cleanup, renderHook, waitFor } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { empresaPronta } from '../../empregador/paraTestes'
import { avisoDoS1000 } from '../../mes/situacaoDoS1000'
import { useTabelasDoEmpregador } from '../cadastro/useTabelasDoEmpregador'
import { useEmpregador } from './useEmpregador'

const servidor = await abrirServidorDosTestes()
const gravar = (caminho: string, dados: object) =>
  servidor.banco.semGatilhos().gravar(`orgs/${AMBIENTE_DE_TESTE}/${caminho}`, dados)
const filial = empresaPronta({ filialDe: 'matriz' }, { id: 'filial', cnpj: '11.222.333/0002-62' })
afterEach(cleanup)

test.each([
  ['a matriz ainda não enviou', {}, ['matriz', 'filial'], 'não enviado'],
  [
    'a matriz já está no governo por outro sistema',
    { jaNoGoverno: { desde: '2020-01' } },
    ['matriz', 'filial'],
    undefined,
  ],
  ['quem olha só alcança a filial', {}, ['filial'], undefined],
])('o aviso do empregador numa filial, quando %s', async (_, esocial, empresasPermitidas, situacao) => {
  await gravar('empresas/matriz', empresaPronta(esocial, { id: 'matriz' }))
  await gravar('empresas/filial', filial)
  await servidor.banco
    .semGatilhos()
    .mesclar(`orgs/${AMBIENTE_DE_TESTE}/usuarios/${servidor.uids.RH}`, { permissoes: { empresasPermitidas } })
  await entrarNoTeste(servidor, 'RH')
  const ler = () => ({ empregador: useEmpregador(filial, 'producao'), depois: useTabelasDoEmpregador('filial') })
  const { result } = renderHook(ler, { wrapper: AuthProvider })
  await waitFor(() => expect(result.current.depois.carregando).toBe(false))
  const { empregador } = result.current
  expect(avisoDoS1000({ ambiente: 'producao', empregador })?.situacao).toBe(situacao)
})
