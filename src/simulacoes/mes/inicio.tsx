import { usarNuvem } from '@nuvem/cliente/nuvem'
import { entrarComo } from '@nuvem/cliente/paraTestes'
import { cleanup, fireEvent, render, waitFor } from '@testing-library/react'
import { MemoryRouter } from 'react-router'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { DashboardPage } from '@/paineis/inicio/DashboardPage'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import type { Vida } from '../paraTestes'

/** Os que falam de quem está na rua: o escritório só tem estes à vista. */
export const CARTOES = [
  'postos-incompletos',
  'chegada-de-hoje',
  'turnos-sem-sinal',
  'faltas-sem-justificativa',
] as const
type Cartao = (typeof CARTOES)[number]

/** As linhas de cada cartão da tela inicial, a quem a abre agora. */
export async function lerInicio({
  servidor,
  pagina: doEscritorio,
}: Vida['casa']): Promise<(cartao: Cartao) => string[]> {
  const pagina = await entrarComo(servidor)
  const { container, queryAllByRole } = render(
    <MemoryRouter>
      <AuthProvider>
        <ProvedorDeAvisos>
          <DashboardPage />
        </ProvedorDeAvisos>
      </AuthProvider>
    </MemoryRouter>,
  )
  await waitFor(() => {
    if (!container.querySelector('[data-grade-do-painel]') || container.querySelector('[aria-label="Carregando"]'))
      throw new Error(`A tela inicial ainda não leu tudo: ${container.textContent}`)
  })
  for (const botao of queryAllByRole('button', { name: /ver (todas|a última)$/ })) fireEvent.click(botao)
  const linhas = new Map(
    [...container.querySelectorAll<HTMLElement>('[data-bloco]')].map(bloco => [
      bloco.dataset.bloco as Cartao,
      [...bloco.querySelectorAll('[data-corpo] > *')].map(linha => linha.textContent),
    ]),
  )
  cleanup()
  usarNuvem(doEscritorio.nuvem)
  await pagina.fechar()
  return cartao => linhas.get(cartao) ?? []
}
