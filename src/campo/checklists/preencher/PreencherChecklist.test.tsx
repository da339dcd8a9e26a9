// @vitest-environment happy-dom

import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { fireEvent, render, screen, waitFor } from '@testing-library/react'
import type { ReactNode } from 'react'
import { MemoryRouter } from 'react-router'
import { expect, test, vi } from 'vitest'
import { agoraEmISO } from '@/data/calendario/fuso'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { useAuth } from '@/sessao/contexto'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { type ExecucaoChecklist, lerModelo } from '../checklistMotor'
import { PreencherChecklist } from './PreencherChecklist'
import { abrirRascunho, chaveDoRascunho, guardarRascunho } from './rascunho'

const servidor = await abrirServidorDosTestes()
/**
 * The children wait for a signed-in user because usePreenchimento builds the draft key from the
 * uid and opens the draft once, on its first render. Mounted earlier, it would look under an empty
 * uid and miss the draft the test has stored.
 */
const DepoisDeEntrar = ({ children }: { children: ReactNode }) => useAuth().ator && children

/**
 * Must equal the key the component builds for itself. There is no visit and no posto here, so both
 * parts become empty and the key ends in two colons: alfa:m1:uid::
 */
const chave = () => chaveDoRascunho({ orgId: 'alfa', modeloId: 'm1', uid: servidor.uids.Colaborador, postoId: null })

function abrirChecklist(itens: object[], aoConcluir = vi.fn()) {
  render(
    <MemoryRouter>
      <AuthProvider>
        <ProvedorDeAvisos>
          <DepoisDeEntrar>
            <PreencherChecklist
              modelo={lerModelo({ id: 'm1', nome: 'Abertura', itens })}
              local={{ postoId: null, postoNome: null, clienteId: null, clienteNome: null }}
              aoConcluir={aoConcluir}
              aoSair={() => {}}
            />
          </DepoisDeEntrar>
        </ProvedorDeAvisos>
      </AuthProvider>
    </MemoryRouter>,
  )
  return aoConcluir
}

test('quem recarrega a meio do envio encontra o checklist concluído, e não por enviar', async () => {
  await entrarNoTeste(servidor, 'Colaborador')
  const uid = servidor.uids.Colaborador
  const em = agoraEmISO()
  // The mandado mark is what makes the screen look for an execution already sent when it opens.
  guardarRascunho(chave(), { execId: 'e1', inicioEm: em, respostas: {}, mandado: true })
  const nota = { pct: 100, conformes: 1, naoConformes: 0, na: 0, reprovado: false }
  // Written under the draft's own execId, as if the send had reached the server before the page
  // closed.
  await servidor.banco.gravar('orgs/alfa/checklists_execucoes/e1', {
    checklistId: 'm1',
    funcionarioUid: uid,
    visivelA: [uid],
    em,
    nota,
    respostas: [],
  })
  const aoConcluir = abrirChecklist([{ id: 'a', nome: 'Luzes acesas' }])
  await waitFor(() => expect(screen.getByText('Checklist concluído')).toBeTruthy())
  // The 100 comes from the stored nota: the draft has no answers, so the result is not computed
  // again from the form.
  expect(aoConcluir).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ execId: 'e1', em, pct: 100 }))
  expect(abrirRascunho(chave())).toBeNull()
})

test('o item que entretanto se tirou do modelo, ou passou a perguntar outra coisa, vai com a resposta e a foto que já tinha', async () => {
  await entrarNoTeste(servidor, 'Colaborador')
  const foto = 'orgs/alfa/checklists/e2/vidro-1.jpg'
  // The draft carries the three items as they were seen, with answers for two of them; Portão is
  // left unanswered on purpose.
  guardarRascunho(chave(), {
    execId: 'e2',
    inicioEm: agoraEmISO(),
    itens: lerModelo({
      itens: [
        { id: 'vidro', nome: 'Vidro da guarita' },
        { id: 'portao', nome: 'Portão' },
        { id: 'gerador', nome: 'Gerador' },
      ],
    }).itens,
    respostas: {
      vidro: { marca: 'nao-conforme', obs: 'Partido', fotos: [foto] },
      gerador: { marca: 'nao-conforme', obs: 'Sem combustível' },
    },
  })
  // Vidro and Portão are gone and gerador now asks for a number. Nothing here is mandatory, so no
  // pending item stops the send.
  abrirChecklist([
    { id: 'luz', nome: 'Luzes acesas', obrigatorio: false },
    { id: 'gerador', nome: 'Litros no gerador', tipo: 'numero', obrigatorio: false },
  ])
  expect(await screen.findByText('Vidro da guarita')).toBeTruthy()
  // An item removed from the model stays on screen if it was answered; Portão was not, so it goes.
  expect(screen.queryByText('Portão')).toBeNull()
  fireEvent.click(screen.getByText('Enviar o checklist'))
  await vi.waitFor(async () => {
    const guardada = await servidor.banco.ler<ExecucaoChecklist>('orgs/alfa/checklists_execucoes/e2')
    // toMatchObject also compares array length, so the unanswered luz must produce no entry. The
    // answer to gerador keeps its old name and question, and the removed vidro comes after it.
    expect(guardada?.respostas).toMatchObject([
      { itemId: 'gerador', nome: 'Gerador', resultado: 'nao-conforme', obs: 'Sem combustível' },
      { itemId: 'vidro', resultado: 'nao-conforme', fotos: [foto] },
    ])
  })
})
