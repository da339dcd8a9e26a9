// @vitest-environment happy-dom

import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { cleanup, render, screen } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import type { CompetenciaDoEsocial } from '@/cadastro/esocial/competencia'
import type { Empresa } from '@/cadastro/tipos'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { PainelDoDecimo } from './PainelDoDecimo'
import { useFechamentoDoMes } from './useFechamentoDoMes'

/**
 * One server serves the whole file, so records written by one test are still there for the next.
 */
const servidor = await abrirServidorDosTestes()
const gravar = (caminho: string, dados: object) =>
  servidor.banco.semGatilhos().mesclar(`orgs/${AMBIENTE_DE_TESTE}/${caminho}`, dados)
const dctfweb = { previdenciaCentavos: 900_00, deducoesCentavos: 0, irrfCentavos: 0, totalCentavos: 900_00 }
/**
 * A four-character period such as '2026' is the annual one and gets indApuracao 2; a month such as
 * '2026-12' gets 1.
 */
const fechada = (ambiente: string, competencia: string): Omit<CompetenciaDoEsocial, 'id'> => ({
  empresaId: 'e1',
  ambiente,
  competencia,
  situacao: 'fechada',
  indApuracao: competencia.length === 4 ? 2 : 1,
  conferencia: { guias: { origem: 'governo', dctfweb, fgtsCentavos: 80_00, avisos: [] } },
})
// November, December and the annual period are all closed in the test environment, and only
// December is closed in production as well. That contrast is what the tests below measure.
for (const periodo of ['2026-11', '2026-12', '2026'])
  await gravar(`esocial_competencias/teste-${periodo}`, fechada('restrita', periodo))
await gravar('esocial_competencias/de-verdade', fechada('producao', '2026-12'))

/**
 * Renders the month's steps as plain 'title: summary' lines beside the real panel, so one render
 * checks both against the same hook result.
 */
function Mes({ competencia }: { competencia: string }) {
  const mes = useFechamentoDoMes(competencia, { id: 'e1', nome: 'Alfa' } as Empresa)
  return (
    <>
      {mes.passos.map(({ titulo, resumo }) => (
        <p key={titulo}>{`${titulo}: ${resumo}`}</p>
      ))}
      <PainelDoDecimo mes={mes} />
    </>
  )
}

async function lerNaTela(competencia: string, frase: RegExp) {
  render(
    <AuthProvider>
      <ProvedorDeAvisos>
        <Mes competencia={competencia} />
      </ProvedorDeAvisos>
    </AuthProvider>,
  )
  return screen.findByText(frase)
}
afterEach(cleanup)

/**
 * The \s also accepts a non-breaking space between the currency sign and the amount.
 */
const A_PAGAR = /^Receber as guias: DCTFWeb de R\$\s900,00/
const DECIMO_ATRASADO = /^O prazo da folha do 13º no eSocial era/

// In both cases the environment gives no running trial to show, so only production records may
// count: December has guides to pay, and the annual period is still overdue despite its test
// record.
test.each([
  ['o Financeiro, que não lê em que ambiente o eSocial está', 'Financeiro', null],
  ['o RH, com o eSocial desligado depois do teste', 'RH', 'desligado'],
] as const)('para %s, só conta o que valeu a sério', async (_, papel, ambiente) => {
  await gravar('esocial_config/e1', { ambiente })
  await entrarNoTeste(servidor, papel)
  await lerNaTela('2026-12', A_PAGAR)
  expect(await screen.findByText(DECIMO_ATRASADO)).toBeTruthy()
  // December has to be unmounted first, or its guide line would still be on the page when the
  // query below expects none.
  cleanup()
  await lerNaTela('2026-11', /^Fechar o mês no eSocial \(S-1299\): nada enviado$/)
  expect(screen.queryByText(A_PAGAR)).toBeNull()

  // Written while the screen is mounted: the panel must pick up the production closing by itself
  // and drop the overdue notice.
  await gravar('esocial_competencias/decimo', fechada('producao', '2026'))
  await screen.findByText('fechado')
  expect(screen.queryByText(DECIMO_ATRASADO)).toBeNull()
  // Reopens the shared record so that the next case starts with an overdue 13th again. The write
  // merges, leaving the other fields as they were.
  await gravar('esocial_competencias/decimo', { situacao: 'aberta' })
})

test('o Financeiro lê que não vê os envios do 13º, e não que não houve nenhum', async () => {
  await entrarNoTeste(servidor, 'Financeiro')
  expect(await lerNaTela('2026-12', /^só Admin e RH veem os envios ao eSocial$/)).toBeTruthy()
})

// With the test environment active, November's trial record does count, but its guides must be
// labelled as not payable.
test('o RH, a meio de um teste, lê que as guias dele não se pagam', async () => {
  await gravar('esocial_config/e1', { ambiente: 'restrita' })
  await entrarNoTeste(servidor, 'RH')
  expect(await lerNaTela('2026-11', /^Receber as guias: .*, de um ensaio: não se pagam$/)).toBeTruthy()
})
