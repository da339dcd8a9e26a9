// @vitest-environment happy-dom

import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { render, screen, waitFor } from '@testing-library/react'
import type { ReactNode } from 'react'
import { MemoryRouter } from 'react-router'
import { expect, test, vi } from 'vitest'
import { agoraEmISO } from '@/data/calendario/fuso'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { useAuth } from '@/sessao/contexto'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { lerModelo } from '../checklistMotor'
import { PreencherChecklist } from './PreencherChecklist'
import { abrirRascunho, chaveDoRascunho, guardarRascunho } from './rascunho'

const servidor = await abrirServidorDosTestes()
const DepoisDeEntrar = ({ children }: { children: ReactNode }) => useAuth().ator && children

test('quem recarrega a meio do envio encontra o checklist concluído, e não por enviar', async () => {
  await entrarNoTeste(servidor, 'Colaborador')
  const uid = servidor.uids.Colaborador
  const chave = chaveDoRascunho({ orgId: 'alfa', modeloId: 'm1', uid, postoId: null })
  const em = agoraEmISO()
  guardarRascunho(chave, { execId: 'e1', inicioEm: em, respostas: {}, mandado: true })
  const nota = { pct: 100, conformes: 1, naoConformes: 0, na: 0, reprovado: false }
  await servidor.banco.gravar('orgs/alfa/checklists_execucoes/e1', {
    checklistId: 'm1',
    funcionarioUid: uid,
    visivelA: [uid],
    em,
    nota,
    respostas: [],
  })
  const aoConcluir = vi.fn()
  render(
    <MemoryRouter>
      <AuthProvider>
        <ProvedorDeAvisos>
          <DepoisDeEntrar>
            <PreencherChecklist
              modelo={lerModelo({ id: 'm1', nome: 'Abertura', itens: [{ id: 'a', titulo: 'Luzes acesas' }] })}
              local={{ postoId: null, postoNome: null, clienteId: null, clienteNome: null }}
              aoConcluir={aoConcluir}
              aoSair={() => {}}
            />
          </DepoisDeEntrar>
        </ProvedorDeAvisos>
      </AuthProvider>
    </MemoryRouter>,
  )
  await waitFor(() => expect(screen.getByText('Checklist concluído')).toBeTruthy())
  expect(aoConcluir).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ execId: 'e1', em, pct: 100 }))
  expect(abrirRascunho(chave)).toBeNull()
})
