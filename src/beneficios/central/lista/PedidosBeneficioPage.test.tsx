// @vitest-environment happy-dom

import { entrarComo } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { cleanup, render, screen, waitFor } from '@testing-library/react'
import { MemoryRouter } from 'react-router'
import { afterAll, expect, test } from 'vitest'
import { hoje } from '@/data/calendario/fuso'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { EmpresaProvider } from '@/shell/empresa/EmpresaProvider'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { PedidosBeneficioPage } from './PedidosBeneficioPage'

const servidor = await abrirServidorDosTestes()
const pagina = await entrarComo(servidor)
afterAll(async () => {
  cleanup()
  sessionStorage.clear()
  await pagina.fechar()
})

test('com uma empresa escolhida, só se diz dos admitidos dela que estão fora dos pedidos', async () => {
  const gravar = (caminho: string, dados: object) =>
    servidor.banco.gravar(`orgs/${AMBIENTE_DE_TESTE}/${caminho}`, dados)
  const competencia = hoje().slice(0, 7)
  for (const [empresaId, nome] of [
    ['norte', 'Ana'],
    ['sul', 'Bia'],
  ]) {
    await gravar(`empresas/${empresaId}`, { nome: empresaId })
    await gravar(`funcionarios/${nome}`, { nome, empresaId, usaVR: true, usaVA: false, admissao: `${competencia}-01` })
  }
  const doSul = { competencia, empresaId: 'sul', beneficio: 'VR', estado: 'aprovado', pessoasIds: ['Bia'] }
  await gravar('beneficios_pedidos/p', { ...doSul, totais: { totalCentavos: 1, pessoas: 1 }, trilha: [] })
  sessionStorage.setItem('tarvo.empresa', 'norte')
  render(
    <MemoryRouter>
      <AuthProvider>
        <EmpresaProvider>
          <ProvedorDeAvisos>
            <PedidosBeneficioPage />
          </ProvedorDeAvisos>
        </EmpresaProvider>
      </AuthProvider>
    </MemoryRouter>,
  )
  const aviso = () => screen.getByText(/com admissão recente/).textContent
  await waitFor(() => expect(aviso()).toMatch(/1 pessoa\(s\).*: Ana \(VR\)\./))
})
