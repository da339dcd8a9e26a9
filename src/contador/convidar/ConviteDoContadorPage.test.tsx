// @vitest-environment happy-dom

import { usarNuvem } from '@nuvem/cliente/nuvem'
import { PaginaDeTeste } from '@nuvem/cliente/paraTestes'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { fireEvent, render, screen } from '@testing-library/react'
import { MemoryRouter, Route, Routes } from 'react-router'
import { expect, test } from 'vitest'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { ligarACentral, SENHA, vincularContador } from '../paraTestes'
import { ConviteDoContadorPage } from './ConviteDoContadorPage'
import { caminhoDoVinculo, destinoDoConvite } from './servidor/convites'

// The page runs against a real test server, and one mounted form is sent three times: without the
// password, with a wrong one and with the right one. The last send can only succeed if the
// refusals before it left the link usable.
test('o convite que não prova de quem é o e-mail pede a senha a quem já tem conta; errada, o link continua a valer', async () => {
  const servidor = await abrirServidorDosTestes()
  usarNuvem(new PaginaDeTeste(servidor.endereco).nuvem)
  // Being linked to another client, 'beta', is what gives this e-mail an account before 'alfa'
  // invites it.
  const { email } = await vincularContador(servidor, 'beta', { empresas: ['x'] })
  await ligarACentral(servidor, 'alfa')
  const convite = { email, perfil: 'responsavel', empresas: ['sul'], situacao: 'PENDENTE', validoAte: null }
  await servidor.banco.gravar(caminhoDoVinculo('alfa', 'convite-1'), convite)
  // The link must point at the same 'alfa' / 'convite-1' pair as the record written above, or the
  // page would find no invitation.
  const token = await servidor.links.criar(destinoDoConvite('alfa', 'convite-1'), 7, undefined, 43)
  render(
    <MemoryRouter initialEntries={[`/contador/convite/${token}`]}>
      <ProvedorDeAvisos>
        <Routes>
          <Route path="/contador/convite/:token" element={<ConviteDoContadorPage />} />
        </Routes>
      </ProvedorDeAvisos>
    </MemoryRouter>,
  )
  // The fields exist only after the invitation has been read, so each lookup waits for its label.
  const escrever = async (campo: RegExp, value: string) =>
    fireEvent.change(await screen.findByLabelText(campo), { target: { value } })
  const aceitar = () => fireEvent.click(screen.getByText('Aceitar o convite'))
  await escrever(/^Nome completo/, 'Rita Lemos')
  await escrever(/^Número do CRC/, '1')
  fireEvent.click(screen.getByLabelText(/^Estado do CRC/))
  fireEvent.click(await screen.findByText('RJ'))
  fireEvent.click(screen.getByLabelText('Li e aceito o termo'))
  aceitar()
  await screen.findAllByText('Falta a senha da sua conta.')
  // The repeat field belongs to the form for new accounts, so its absence shows that the existing
  // account was recognised.
  expect(screen.queryByText('Repita a senha')).toBeNull()
  await escrever(/^A senha da sua conta/, 'de-outra-1')
  aceitar()
  await screen.findByText('E-mail ou senha não conferem. Confira os dois e tente de novo.')
  await escrever(/^A senha da sua conta/, SENHA)
  aceitar()
  await screen.findByText('Convite aceito')
})
