// @vitest-environment happy-dom

import { Instante } from '@nuvem/comum/valores'
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { MemoryRouter } from 'react-router'
import { afterEach, expect, test } from 'vitest'
import type { Funcionario } from '@/cadastro/tipos'
import { somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { lotacaoValiaEm } from '../jornada/lotacao'
import type { Lotacao, Posto } from '../tipos'
import { JanelaDaEquipe } from './JanelaDaEquipe'
import { cadastrosDeTeste, lotacaoDeTeste } from './paraTestes'

/**
 * Signing in happens once, before the tests are registered, and the whole file uses the same test
 * server.
 */
const { servidor } = await entrarNoAmbienteDeTeste('RH')
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
afterEach(cleanup)

test('a equipe digitada dias depois conta desde o dia em que entrou, e o resultado diz o que lhe falta na ficha', async () => {
  // The post asks for two guards on 12x36 with hazard pay, which gives the window a working
  // pattern to start from without the test filling in any hours.
  const linha = { funcao: 'Vigilante', quantidade: 2, escala: '12x36', horaInicio: '07:00', horaFim: '19:00' }
  const posto = { id: 'cais', nome: 'Cais', previstos: [{ ...linha, horario: '', periculosidade: true }] } as Posto
  // Each record lacks one thing: Ana has no hazard pay and Bia does not say whether she gets
  // vouchers. The two messages expected at the end name them accordingly.
  const fichas = {
    ana: { nome: 'Ana', cargo: 'Vigilante', status: 'Ativo', usaVR: true },
    bia: { nome: 'Bia', cargo: 'Vigilante', status: 'Ativo', adicionalPericulosidade: true },
  } satisfies Record<string, Partial<Funcionario>>
  // Created thirty days back, so a start date four days ago falls inside a period this assignment
  // already covers.
  const daReserva = { postoId: '', criadoEm: Instante.deData(new Date(`${somarDias(hoje(), -30)}T15:00:00Z`)) }
  // Bia's earlier assignment is inactive, which is why the hint about people with a previous
  // schedule names Ana alone.
  const escalas = [lotacaoDeTeste('ana', daReserva), lotacaoDeTeste('bia', { status: 'Inativo' })]
  for (const [id, ficha] of Object.entries(fichas)) await servidor.banco.gravar(`${RAIZ}/funcionarios/${id}`, ficha)
  // The id goes into the path and is left out of the stored fields.
  for (const { id, ...dados } of escalas) await servidor.banco.gravar(`${RAIZ}/escalas/${id}`, dados)

  render(
    <MemoryRouter>
      <AuthProvider>
        <ProvedorDeAvisos>
          <JanelaDaEquipe cadastros={cadastrosDeTeste(escalas, fichas, [posto])} postoId="cais" aoFechar={() => {}} />
        </ProvedorDeAvisos>
      </AuthProvider>
    </MemoryRouter>,
  )
  for (const nome of ['Ana', 'Bia']) {
    // The field is looked up again for each person, as picking one renders the window anew.
    const campo = await screen.findByRole('combobox', { name: 'Acrescentar à equipe' })
    fireEvent.change(campo, { target: { value: nome } })
    fireEvent.keyDown(campo, { key: 'Enter' })
  }
  screen.getByText('Ana: até à véspera, o ponto e a folha contam só a escala de antes.')
  const desde = somarDias(hoje(), -4)
  const campo = screen.getByLabelText('Quem já tinha escala entra no posto em')
  fireEvent.change(campo, { target: { value: diaBr(desde) } })
  fireEvent.click(screen.getByRole('button', { name: 'Criar as escalas' }))

  // The result appears only after saving finishes, so this waits; the second message is on the
  // same screen and can be read at once.
  await screen.findByText('O posto foi vendido com periculosidade, e 1 pessoa não a recebe: Ana.')
  screen.getByText('1 pessoa não tem na ficha se recebe vales: Bia.')
  const guardadas = await servidor.banco.buscar<Lotacao>(`${RAIZ}/escalas`, {})
  // Looks at the day before the change and the day itself. Exact equality proves both that the
  // post switches on the chosen day and that a single assignment of Ana's is valid on each.
  const postosDaAna = [somarDias(desde, -1), desde].map(dia =>
    guardadas.flatMap(l => (l.funcionarioId === 'ana' && lotacaoValiaEm(l, dia) ? l.postoId : [])),
  )
  expect(postosDaAna).toEqual([[''], ['cais']])
})
