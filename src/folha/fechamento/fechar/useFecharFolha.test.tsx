// @vitest-environment happy-dom

import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { type ContextoDaPagina, ContextoDeQuemEntrou } from '@/sessao/contexto'
import { contextoDoAcervo } from '../../calculo/contextoDoAcervo'
import type { Previa } from '../../previa/tipos'
import { useFecharFolha } from './useFecharFolha'

// Takes away the previous case's button, or the search for 'Fechar' by role would find two.
afterEach(cleanup)

const ALFA = { id: 'alfa', nome: 'Alfa' }
const BETA = { id: 'beta', nome: 'Beta' }

/**
 * A hook only runs inside a component, so this button stands in for the page. empresaId is blank
 * in both cases: what varies is how many companies exist.
 */
function Fechar({ empresas }: { empresas: object[] }) {
  const ler = <T,>(colecao: string) => (colecao === 'empresas' ? empresas : []) as T[]
  const contexto = contextoDoAcervo(ler, { competencia: '2026-04', empresaId: '', hoje: '2026-05-08' })
  // Just what comecar reads. The period has ended, so no reason is asked; there are no absences,
  // so that question is skipped; the single ressalva is what opens the dialog.
  const previa = {
    competencia: '2026-04',
    contexto,
    periodo: { tipo: 'encerrado' },
    checkup: { pode: true, ressalvas: [{ chave: 'cpf', texto: 'Ana está sem CPF', quantos: 1 }] },
    faltasEmAberto: [],
    pessoas: [],
  }
  const { comecar } = useFecharFolha(previa as unknown as Previa)
  return (
    <button type="button" onClick={comecar}>
      Fechar
    </button>
  )
}

test.each([
  ['com duas empresas, diz logo que falta escolher uma', [ALFA, BETA], 'alert', /^Escolha no topo QUAL empresa/],
  ['com uma só, pergunta pelas ressalvas', [ALFA], 'dialog', /^O checkup aponta 1 ressalva/],
])('fechar a folha sem escolher a empresa: %s', async (_, empresas, papel, frase) => {
  // A null ator is enough here: the role is only looked at when the period has not ended.
  render(
    <ContextoDeQuemEntrou value={{ ator: null } as ContextoDaPagina}>
      <ProvedorDeAvisos>
        <Fechar empresas={empresas} />
      </ProvedorDeAvisos>
    </ContextoDeQuemEntrou>,
  )
  fireEvent.click(screen.getByRole('button', { name: 'Fechar' }))
  // comecar is asynchronous, so the dialog may appear after the click returns; findByRole waits
  // for it.
  expect((await screen.findByRole(papel)).textContent).toMatch(frase)
})
