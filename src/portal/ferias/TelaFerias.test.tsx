// @vitest-environment happy-dom
import { cleanup, render, screen } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import type { Ferias } from '@/afastamentos/tipos'
import type { FonteDoPortal } from '../moldura/fonteDoPortal'
import { ProvedorDoPortal } from '../moldura/ProvedorDoPortal'
import { memoriaVazia } from '../moldura/parteDoPortal'
import { feriasDaPessoa } from './feriasDaPessoa'
import { TelaFerias } from './TelaFerias'

// Takes the screen down after each row; otherwise getByRole would find the lists of earlier rows
// too and throw.
afterEach(cleanup)

const INICIO = '2027-01-20'
const nada = () => {}

// Each row gives its name, the starts that have a published notice, extra holiday fields, the text
// expected and the step expected to be current. The first row also has comunicadoEm, so it shows
// that a published notice wins over one given on paper.
test.each([
  ['publicado', [INICIO], { comunicadoEm: '2026-12-21' }, 'Está em Documentos', 'Início'],
  ['assinado no papel', [], { comunicadoEm: '2026-12-21' }, 'Você foi avisado em 21/12/2026', 'Início'],
  ['por dar', [], {}, 'A empresa ainda vai mandar', 'Aviso das férias'],
])('o aviso das férias, %s', async (_, publicados, aviso, diz, agora) => {
  const marcada = { inicio: INICIO, fim: '2027-02-08', diasGozados: 20, diasAbono: 0, aquisitivoDe: '2025-03-01' }
  // Today is 16 days before the start, so the holiday is still 'marcada' and the current step
  // depends on the notice alone.
  const dados = feriasDaPessoa({
    ficha: { admissao: '2025-03-01' },
    ferias: [{ ...marcada, ...aviso } as Ferias],
    faltas: [],
    comAviso: new Set(publicados),
    hoje: '2027-01-04',
  })
  // Only the 'ferias' part answers with data; the others are refused.
  const ler = async (parte: string) =>
    parte === 'ferias' ? { ok: true, dados } : { ok: false, motivo: { codigo: '' } }
  render(
    <ProvedorDoPortal
      fonte={{ ler } as unknown as FonteDoPortal}
      guardado={memoriaVazia()}
      compartilhado={false}
      navegar={nada}
      perdeuAcesso={nada}
      sair={nada}
      base="/portal/alfa"
      caminho="ferias"
      consulta=""
    >
      <TelaFerias />
    </ProvedorDoPortal>,
  )
  // The part arrives asynchronously, so the list of steps can be queried only after this text
  // appears.
  await screen.findByText(diz)
  const etapas = screen.getByRole('list', { name: 'Etapas das férias' })
  expect(etapas.querySelector('[aria-current]')!.textContent).toContain(agora)
})
