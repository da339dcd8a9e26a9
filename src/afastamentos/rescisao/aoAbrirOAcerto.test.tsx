// @vitest-environment happy-dom

import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { MemoryRouter } from 'react-router'
import { afterEach, expect, test } from 'vitest'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { batidasDoTexto } from '@/ponto/frequencia/paraTestes'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { RescisaoModal } from './RescisaoModal'

/**
 * One server serves the three tests, so each writes its own company and person ids and does not
 * meet the records of the others.
 */
const servidor = await abrirServidorDosTestes()
const gravar = (caminho: string, dados: object) => servidor.banco.gravar(`orgs/${AMBIENTE_DE_TESTE}/${caminho}`, dados)
afterEach(cleanup)

const abrirOAcerto = (funcionarioId: string, desligamento: string) =>
  render(
    <AuthProvider>
      <ProvedorDeAvisos>
        <MemoryRouter>
          <RescisaoModal funcionarioId={funcionarioId} desligamento={desligamento} aoFechar={() => {}} />
        </MemoryRouter>
      </ProvedorDeAvisos>
    </AuthProvider>,
  )
const motivo = () => screen.getByRole('combobox', { name: 'Motivo da saída' })
const escolherMotivo = (name: string) => {
  fireEvent.click(motivo())
  fireEvent.click(screen.getByRole('option', { name }))
}
/**
 * The selector narrows the label match to the text input, which takes the day as dd/mm/yyyy.
 */
const mudarOUltimoDia = (value: string) =>
  fireEvent.change(screen.getByLabelText(/^Último dia trabalhado/, { selector: 'input[type=text]' }), {
    target: { value },
  })
/**
 * Currency formatting puts a no-break space after R$; swapping it lets the expected strings use a
 * plain one.
 */
const texto = () => document.body.textContent.replaceAll('\u00a0', ' ')

test('no dia em que a aprendizagem acaba, o acerto abre sem aviso nem multa, e diz os vales do mês', async () => {
  await entrarNoTeste(servidor, 'RH')
  await gravar('empresas/e1', { nome: 'Alfa' })
  await gravar('funcionarios/davi', {
    ...{ nome: 'Davi', status: 'Ativo', empresaId: 'e1', cargo: 'Auxiliar', vinculo: 'Jovem Aprendiz' },
    ...{ admissao: '2024-11-04', salarioCentavos: 850_00, feriasEmAbertoDesde: '2025-11-04' },
    esocial: { aprendiz: { indAprend: '1', fimDoContrato: '2026-11-03' } },
    usaVT: true,
    valeTransporte: { trechos: [{ id: 't', descricao: '', tarifaCentavos: 600, viagensDia: 2 }] },
  })
  const jornada = { tipoJornada: '5x2', horaEntrada: '08:00', horaSaida: '12:00', intervaloMin: 0 }
  await gravar('postos/p', { nome: 'Sede', status: 'Ativo', uf: 'RJ', cidade: 'Rio de Janeiro' })
  await gravar('escalas/davi', { funcionarioId: 'davi', postoId: 'p', status: 'Ativo', ...jornada })
  // 1 November 2026 is a Sunday and the 2nd a national holiday, so the 3rd is the one working day
  // before the exit, and these punches show it was worked.
  for (const { id, ...batida } of batidasDoTexto('E08:00 S12:00', '2026-11-03'))
    await gravar(`pontos/${id}`, { ...batida, funcionarioId: 'davi' })
  // The modal opens only after the server triggers set off by the writes have finished.
  await servidor.gatilhos.esperar()
  abrirOAcerto('davi', '2026-11-03')
  await screen.findByText('Líquido a receber')
  // The suggested reason is the end of the term because the last day equals fimDoContrato.
  expect(motivo().textContent).toBe('Término do contrato de experiência')
  // Three days of salary 85.00, 10/12 of the 13th 708.33 and a full vacation with its third
  // 1,133.33 make 1,926.66; INSS at 7.5% takes 6.38 and 53.12. The vacation is whole because its
  // period ends on the last day worked.
  expect(texto()).toContain('LíquidoR$ 1.867,16')
  // One working day with two fares of 6.00.
  expect(texto()).toContain('A folha descontaria R$ 12,00 de vale-transporte/refeição; o termo não desconta sozinho')

  // Until someone picks a reason, the suggestion follows the date: one day before the term ends it
  // becomes a dismissal.
  mudarOUltimoDia('02/11/2026')
  expect(motivo().textContent).toBe('Dispensa sem justa causa')
  escolherMotivo('Pedido de demissão')
  // A reason picked by hand survives the date change, so the screen warns instead of replacing it.
  mudarOUltimoDia('03/11/2026')
  await screen.findByText(/^A aprendizagem acaba em 03\/11\/2026, sem aviso prévio nem multa: o motivo da saída é /)
  expect(motivo().textContent).toBe('Pedido de demissão')
})

test('quem corta a experiência só deve a metade dos dias que faltavam se alguém disser que há prova do prejuízo', async () => {
  await entrarNoTeste(servidor, 'RH')
  await gravar('empresas/e2', { nome: 'Beta' })
  await gravar('funcionarios/rui', {
    ...{ nome: 'Rui', status: 'Ativo', empresaId: 'e2', cargo: 'Auxiliar', vinculo: 'CLT - Contrato Experiência' },
    ...{ admissao: '2026-06-01', experienciaDias: 45, salarioCentavos: 1621_00 },
  })
  await servidor.gatilhos.esperar()
  abrirOAcerto('rui', '2026-06-15')
  await screen.findByText('Líquido a receber')
  escolherMotivo('Experiência cortada pelo empregado (art. 480)')
  // 15 days of salary 810.50, 1/12 of the 13th 135.08 and 1/12 of vacation with its third 180.11,
  // less INSS of 60.79 and 10.13.
  await expect.poll(texto).toContain('LíquidoR$ 1.054,77')

  // The click withdraws the waiver. The 45 days end on 15 July, 30 after the exit, so half of
  // them, 15 days or 810.50, comes off the net.
  fireEvent.click(screen.getByRole('checkbox', { name: /^A empresa não cobra a indenização do art. 480/ }))
  await expect.poll(texto).toContain('LíquidoR$ 244,27')

  escolherMotivo('Pedido de demissão')
  expect(screen.getByRole<HTMLInputElement>('checkbox', { name: /O aviso prévio foi trabalhado/ }).checked).toBe(false)
  expect(screen.getByRole<HTMLInputElement>('checkbox', { name: /^A empresa dispensou/ }).checked).toBe(false)
})

test('o termo leva a cota do salário-família só pelos dias do mês em que houve contrato', async () => {
  await entrarNoTeste(servidor, 'RH')
  await gravar('empresas/e3', { nome: 'Gama' })
  await gravar('funcionarios/bia', {
    ...{ nome: 'Bia', status: 'Ativo', empresaId: 'e3', cargo: 'Auxiliar', feriasEmAbertoDesde: '2025-03-04' },
    ...{ admissao: '2025-03-04', salarioCentavos: 1621_00 },
    filhosSalarioFamilia: [{ nascimento: '2020-01-01' }, { nascimento: '2022-01-01' }],
  })
  await servidor.gatilhos.esperar()
  abrirOAcerto('bia', '2026-03-05')
  await screen.findByText('Líquido a receber')
  // Two quotas total 135.08 a month, and 5/30 of that is 22.51. Excluding R keeps the match on the
  // first amount after the label.
  expect(texto()).toMatch(/Salário-família[^R]*R\$ 22,51/)
  mudarOUltimoDia('28/02/2026')
  // February worked to its end counts as a full month, not 28/30.
  await expect.poll(texto).toMatch(/Salário-família[^R]*R\$ 135,08/)
})
