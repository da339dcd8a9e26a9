// @vitest-environment happy-dom

import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { cleanup, render, screen } from '@testing-library/react'
import { MemoryRouter } from 'react-router'
import { afterEach, expect, test } from 'vitest'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { resultadoDeTeste } from '@/folha/calculo/paraTestes'
import { batidasDoTexto } from '@/ponto/frequencia/paraTestes'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { RescisaoModal } from './RescisaoModal'

const servidor = await abrirServidorDosTestes()
const { banco, gatilhos } = servidor
/**
 * Every path is placed under the test organization, so the calls below give only the part that
 * follows it.
 */
const gravar = (caminho: string, dados: object) => banco.gravar(`orgs/${AMBIENTE_DE_TESTE}/${caminho}`, dados)
afterEach(cleanup)

/**
 * `dados` is spread last, so a call can override the default person, company or status.
 */
const lancar = (id: string, dados: object) =>
  gravar(`lancamentos_previa/${id}`, { funcionarioId: 'hugo', empresaId: 'e1', situacao: 'ativo', ...dados })

/** Os avisos que o acerto mostra de quem sai em 19/08/2026. O das horas chega no fim, e diz primeiro as que o aparelho guardou. */
async function avisosDoAcerto(dasHoras: RegExp) {
  render(
    <AuthProvider>
      <ProvedorDeAvisos>
        <MemoryRouter>
          <RescisaoModal funcionarioId="hugo" desligamento="2026-08-19" aoFechar={() => {}} />
        </MemoryRouter>
      </ProvedorDeAvisos>
    </AuthProvider>,
  )
  // This wait is already a check: if no element matches `dasHoras`, the search times out and the
  // test fails. Because the hours notice comes last, the text read next holds the other notices
  // too.
  await screen.findByText(dasHoras)
  // Non-breaking spaces become plain ones, so that amounts such as "R$ 1.500,00" can be compared
  // with strings typed normally.
  const texto = document.body.textContent.replaceAll('\u00a0', ' ')
  // The helper runs several times within one test, and `afterEach` only acts at its end; without
  // this, the next render would share the page with the previous one.
  cleanup()
  return texto
}

// A single scenario whose records accumulate: each stage adds to or overwrites what the earlier
// ones stored, so the expected hours depend on the order. It goes from an open month, through one
// closed and paid, to one closed and still unpaid.
test('o que se deve à pessoa e ninguém pagou diz-se no acerto, com o que fazer em cada caso', async () => {
  await entrarNoTeste(servidor, 'RH')
  const contrato = { cargo: 'Porteiro', empresaId: 'e1', admissao: '2025-03-10', salarioCentavos: 3000_00 }
  const jornada = { tipoJornada: '5x2', horaEntrada: '08:00', horaSaida: '17:00', intervaloMin: 60 }
  await gravar('empresas/e1', { nome: 'Alfa' })
  await gravar('postos/p', { nome: 'Portaria', status: 'Ativo', uf: 'RJ', cidade: 'Rio de Janeiro' })
  await gravar('funcionarios/hugo', { nome: 'Hugo', status: 'Ativo', ...contrato })
  await gravar('escalas/hugo', { funcionarioId: 'hugo', postoId: 'p', status: 'Ativo', ...jornada })
  // Five months, from 06 to 10. With the exit in 08, the installments of 09 and 10 remain, hence
  // the "2 parcelas" expected for both the agreement and the damage.
  const repete = { recorrente: true, competencia: '2026-06', ate: '2026-10' }
  await lancar('acordo', {
    ...{ natureza: 'gratificacao', valorCentavos: 1500_00, descricao: 'Acordo em três vezes' },
    ...repete,
  })
  await lancar('dano', { natureza: 'descontoAvulso', valorCentavos: 300_00, descricao: 'Dano', ...repete })
  // Two Saturdays, days off in a 5x2 schedule, each with 4 + 4 hours worked: together the 16h00
  // expected below. The date in the path keeps the punches of one day from overwriting those of
  // the other.
  for (const sabado of ['2026-07-18', '2026-08-15'])
    for (const { id, ...batida } of batidasDoTexto('E08:00 A12:00 R13:00 S17:00', sabado))
      await gravar(`pontos/${sabado}${id}`, { ...batida, funcionarioId: 'hugo' })
  // Waits for the work set off by the writes before rendering, so the screen doesn't read a
  // half-updated state.
  await gatilhos.esperar()

  const aberto = await avisosDoAcerto(/^Há 16h00 trabalhadas/)
  const oAcordo = 'Veja se o resto ainda se deve: Acordo em três vezes: 2 parcelas de R$ 1.500,00.'
  expect(aberto).toContain(`${oAcordo} Se sim, lance-o em 08/2026, e entra neste termo.`)
  const asHoras =
    'Há 16h00 trabalhadas em folgas (8h00 em 15/08), ou guardadas no banco de horas, que ninguém pagou. As que se devem, lance-as em 08/2026'
  const comoQue = '"Hora extra", ou "Hora extra em domingo ou feriado" se foi num desses dias, e entram neste termo.'
  expect(aberto).toContain(`${asHoras} como ${comoQue}`)
  expect(aberto).toContain('Combine com a pessoa o que fica por descontar: Dano: 2 parcelas de R$ 300,00.')

  // Lançada uma das folgas, só falta a outra.
  await lancar('extra', { natureza: 'horaExtraMes', quantidadeMinutos: 480, valorCentavos: 0, competencia: '2026-08' })
  await gatilhos.esperar()
  // The entry of 480 minutes covers 8h00 of the 16h00. The returned text isn't needed, since
  // finding the notice is the whole check.
  await avisosDoAcerto(/^Há 8h00 trabalhadas/)

  // Voltou às 7h, depois de sair às 23h: já não há folha que lho lembre a ninguém.
  for (const [dia, batidas] of Object.entries({
    '2026-08-10': 'E14:00 A18:00 R19:00 S23:00',
    '2026-08-11': 'E07:00 A12:00 R13:00 S16:00',
  }))
    for (const { id, ...batida } of batidasDoTexto(batidas, dia))
      await gravar(`pontos/${dia}${id}`, { ...batida, funcionarioId: 'hugo' })
  await gatilhos.esperar()
  // From 23:00 to 07:00 there are 8 hours of rest, 3 short of 11. Those 3h00 join the 8h00 still
  // owed and make 11h00; each of the two days has just 8 hours of work, so the hours come from the
  // short rest alone.
  expect(await avisosDoAcerto(/^Há 11h00 trabalhadas/)).toMatch(
    /, nas 11h de descanso entre duas jornadas \(3h00 em 11\/08; [^)]+\), ou guardadas no banco/,
  )

  // This entry has an amount in reais and no minutes, so it can't say which hours it paid; the
  // notice is expected to mention it as something to check first.
  const emReais = { natureza: 'horaExtraAnterior', valorCentavos: 150_00, referencia: '2026-07', origem: 'avulso' }
  await lancar('a-outra', { ...emReais, competencia: '2026-08' })
  const doMes = { competencia: '2026-08', empresaId: 'e1', fechadaEm: '2026-09-01T12:00:00.000Z' }
  const linha = { funcionarioId: 'hugo', r: resultadoDeTeste() }
  const guardada = { ...doMes, funcionarioId: 'hugo', registroId: '2026-08__e1', versao: 'v', linha }
  // The stored line and the header written next must match: same month and company, version `v`,
  // and a total of 1 for this single line.
  await gravar('folhas_fechadas_linhas/hugo', guardada)
  await gravar('folhas_fechadas/2026-08__e1', { ...doMes, linhasGuardadas: { versao: 'v', total: 1 } })
  await gatilhos.esperar()
  // With 08/2026 closed, the advice changes: what is owed to the person goes to a separate
  // receipt, while an authorized deduction moves to 09/2026 and still enters the statement.
  const fechado = await avisosDoAcerto(/que ninguém pagou\. Pague em recibo à parte, com o contador\./)
  expect(fechado).toContain(`${oAcordo} Pague em recibo à parte, com o contador.`)
  expect(fechado).toContain('Já se lançaram R$ 150,00 como "Hora extra de mês anterior": veja antes')
  expect(fechado).toContain('O que ela autorizar lança-se em 09/2026 como "Desconto avulso", e entra neste termo.')
  expect(fechado).toMatch(/A folha já pagou por dias depois do último trabalhado: R\$ [\d.,]+ em 08\/2026\./)

  // Antes do dia do pagamento, é a folha que se corrige.
  const porPagar = { ...doMes, pagamentoEm: '2999-09-04', linhasGuardadas: { versao: 'v', total: 1 } }
  // Overwrites the same payroll record, now with a payment date in 2999, so that payday is still
  // ahead whenever the test runs.
  await gravar('folhas_fechadas/2026-08__e1', porPagar)
  await gatilhos.esperar()
  const antes = await avisosDoAcerto(/^Uma folha já fechada, e ainda por pagar, leva dias depois do último trabalhado/)
  expect(antes).toMatch(/: R\$ [\d.,]+ em 08\/2026\. Se a data estiver certa, confirme a saída, reabra essa folha só/)
  // The two notices exclude each other: a payroll still to be paid is to be reopened, and must not
  // also be reported as money already paid out.
  expect(antes).not.toContain('A folha já pagou')
})
