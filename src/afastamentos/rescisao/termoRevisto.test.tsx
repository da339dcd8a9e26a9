// @vitest-environment happy-dom

import { noServidor } from '@nuvem/cliente/funcoes'
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { cleanup, render, screen } from '@testing-library/react'
import { MemoryRouter } from 'react-router'
import { afterEach, expect, test } from 'vitest'
import { pedirAoEsocial } from '@/cadastro/esocial/pedirAoEsocial'
import { hoje } from '@/data/calendario/fuso'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { calcularMes } from '@/folha/calculo/calcularMes'
import { lerMesDaFolha } from '@/folha/calculo/servidor/mesDaFolha'
import { SaidasDoMes } from '@/folha/previa/paineis/SaidasDoMes'
import type { Previa } from '@/folha/previa/tipos'
import { batidasDoTexto } from '@/ponto/frequencia/paraTestes'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { congelarAcerto } from './servidor/paraTestes'

const servidor = await abrirServidorDosTestes()
const { banco, gatilhos, rotinas } = servidor
const gravar = (caminho: string, dados: object) => banco.gravar(`orgs/${AMBIENTE_DE_TESTE}/${caminho}`, dados)
afterEach(cleanup)

// The order of the steps is the test: the termination is confirmed first, the clock-ins arrive
// later, and the routine then has to notice the difference. The same sentence is expected in the
// DP's deadlines, in the month's panel and in the opened settlement.
test('as noites que chegam depois de confirmar mostram, na manhã seguinte, quanto o termo daria a mais', async () => {
  await entrarNoTeste(servidor, 'RH')
  const funcionarioId = 'ana'
  const contrato = { cargo: 'Vigilante', empresaId: 'e1', admissao: '2024-03-10', salarioCentavos: 3000_00 }
  await gravar('empresas/e1', { nome: 'Alfa' })
  await gravar('postos/p', { nome: 'Portaria', status: 'Ativo', uf: 'RJ', cidade: 'Rio de Janeiro' })
  await gravar('funcionarios/ana', { nome: 'Ana', status: 'Ativo', ...contrato })
  await gravar('escalas/ana', { funcionarioId, postoId: 'p', status: 'Ativo' })
  // Falls in the month after the exit, so the December panel must list it as one instalment left
  // to pay.
  const acordo = { natureza: 'gratificacao', valorCentavos: 1500_00, competencia: '2027-01', situacao: 'ativo' }
  await gravar('lancamentos_previa/acordo', { funcionarioId, descricao: 'Acordo', ...acordo })
  // Frozen while no clock-in exists, so the confirmed total cannot include the nights written
  // further down.
  const origem = await congelarAcerto(banco, funcionarioId, { desligamento: '2026-12-31' })
  await pedirAoEsocial<typeof import('./servidor/confirmarDesligamento.acao')>({
    acao: 'confirmarDesligamento',
    funcionarioId,
    origem,
  })

  // Six nights, every second day from the 14th to the 24th, with entry at 19:00 and exit at 07:00.
  // The day in the key keeps one night's records from overwriting another's.
  for (const dia of [14, 16, 18, 20, 22, 24])
    for (const { id, ...batida } of batidasDoTexto('E19:00 +S07:00', `2026-12-${dia}`))
      await gravar(`pontos/${dia}${id}`, { ...batida, funcionarioId })
  // Lets the triggers of these writes finish before the routine runs, or it could work on
  // half-updated data.
  await gatilhos.esperar()
  await rotinas.rodar('concluirSaidas', AMBIENTE_DE_TESTE)

  // Mais R$ 685,28: R$ 642,62 de hora extra com o repouso e R$ 136,11 de adicional noturno, menos 12% de INSS.
  const frase =
    'Depois da confirmação mudou o que o termo conta: daria R$ 25.674,75, e a conta é de R$ 24.989,47. Refaça o termo.'
  const { prazos } = await noServidor<typeof import('@/cadastro/servidor/prazosDoDp.funcao')>('prazosDoDp')({
    orgId: AMBIENTE_DE_TESTE,
  })
  // The formatted amounts may hold a no-break space after R$, which would not equal the plain
  // space typed in the sentence. Testing Library's text queries collapse white space themselves,
  // so the screen checks below need no such step.
  expect(prazos.map(prazo => prazo.frase.replaceAll('\u00a0', ' '))).toContain(frase)

  const competencia = '2026-12'
  const contexto = await lerMesDaFolha(banco, AMBIENTE_DE_TESTE, { competencia, empresaId: 'e1', hoje: hoje() })
  const previa = { ...(await calcularMes(contexto)), contexto, competencia } as Previa
  render(
    <AuthProvider>
      <ProvedorDeAvisos>
        <MemoryRouter>
          <SaidasDoMes previa={previa} />
        </MemoryRouter>
      </ProvedorDeAvisos>
    </AuthProvider>,
  )
  await screen.findByText(frase)
  await screen.findByText(/^Fica por pagar depois deste mês: Acordo: 1 parcela de R\$\s1\.500,00\.$/)
  screen.getByRole('button', { name: 'Abrir o acerto de contas' }).click()
  const refazer = await screen.findByRole<HTMLButtonElement>('button', { name: 'Refazer o termo' })
  expect(refazer.disabled).toBe(false)
  // The panel already shows the sentence once; the second one comes from the opened settlement,
  // which may take a moment to load.
  await expect.poll(() => screen.getAllByText(frase)).toHaveLength(2)
  const porque = screen.getByText(/^No líquido muda:/).textContent
  // Dropping all but the digits turns "642,62" into 64262 cents. The minus sign matched is the
  // typographic one, not the keyboard hyphen.
  const centavos = [...porque.matchAll(/([+−])R\$\s([\d.,]+)/g)].map(
    ([, sinal, valor]) => Number(valor!.replace(/\D/g, '')) * (sinal === '−' ? -1 : 1),
  )
  // The parts of the explanation must add up to the gap in the sentence: 25.674,75 − 24.989,47 =
  // 685,28.
  expect(centavos.reduce((soma, um) => soma + um, 0)).toBe(685_28)
})
