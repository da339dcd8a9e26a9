// @vitest-environment happy-dom
import { render, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { ContextoDaEmpresa, type EmpresaDoCabecalho, useEmpresa } from '@/sessao/empresa'
import { JanelaDeApurar } from './JanelaDeApurar'

const apurar = vi.hoisted(() => vi.fn(() => new Promise(() => {})))
vi.mock('@nuvem/cliente/funcoes', () => ({ noServidor: () => apurar }))

function Janela({ empresas }: { empresas: EmpresaDoCabecalho[] }) {
  return (
    <ProvedorDeAvisos>
      <ContextoDaEmpresa value={{ ...useEmpresa(), empresasVisiveis: empresas }}>
        <JanelaDeApurar inicial={{ competencia: '2026-11', empresaId: '' }} aoFechar={() => {}} />
      </ContextoDaEmpresa>
    </ProvedorDeAvisos>
  )
}

test('aberta antes de chegarem as empresas, a janela apura a primeira logo que elas chegam', () => {
  const { rerender } = render(<Janela empresas={[]} />)
  rerender(<Janela empresas={[{ id: 'alfa', nome: 'Alfa' }]} />)
  expect(screen.getByRole('combobox', { name: 'Empresa' }).textContent).toBe('Alfa')
  expect(apurar).toHaveBeenLastCalledWith(expect.objectContaining({ empresaId: 'alfa', gravar: false }))
})
