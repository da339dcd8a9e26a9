// @vitest-environment happy-dom
import { usarNuvem } from '@nuvem/cliente/nuvem'
import { PaginaDeTeste, perderRespostas } from '@nuvem/cliente/paraTestes'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { resumoDe } from '@nuvem/servidor/segredos'
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { MemoryRouter, Route, Routes } from 'react-router'
import { afterEach, expect, test, vi } from 'vitest'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { descritorDeExemplo } from '@/ponto/rosto/demonstracao/descritorDeExemplo'
import { CadastroPrestadorPage } from '../convite/CadastroPrestadorPage'
import type { RostoLido } from '../convite/PassoDoRosto'
import { AssinarEmpresaPage } from '../termo/PaginaDeAssinatura'

/**
 * Goes up on each render of the fake face step, so each render seeds a different photo and a
 * repeated request can't count on bringing the same descriptor.
 */
let vez = 0
// Vitest lifts vi.mock above the imports, so the page already loads with this button in place of
// the real step. The variables of this module are read only when the component renders.
vi.mock('../convite/PassoDoRosto', () => ({
  PassoDoRosto: ({ aoLer }: { aoLer: (rosto: RostoLido) => void }) => {
    const descriptor = descritorDeExemplo(`foto ${vez++}`, descritorDeExemplo('ana'), 0.1)
    const ler = () => aoLer({ descriptor, amostras: [], descriptorV2: null, retrato: null })
    return (
      <button type="button" onClick={ler}>
        Tirar a foto
      </button>
    )
  },
}))
// RUBRICA is declared further down; that works because it is read on the click, long after the
// module has finished loading.
vi.mock('@/assinaturas/pad/AssinaturaPad', () => ({
  AssinaturaPad: ({ aoConfirmar }: { aoConfirmar: (imagem: string) => void }) => (
    <button type="button" onClick={() => aoConfirmar(RUBRICA)}>
      Confirmar assinatura
    </button>
  ),
}))

const RUBRICA =
  'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg=='
const LINK = 'k'.repeat(40)
/**
 * Both tests share this server and its database, so each one writes the documents it needs under
 * its own path.
 */
const servidor = await abrirServidorDosTestes()
const { banco } = servidor
usarNuvem(new PaginaDeTeste(servidor.endereco, { privada: true }).nuvem)
// Takes the first page out of the DOM; otherwise its fields and buttons could still be found by
// the second test.
afterEach(cleanup)

/**
 * The pattern in caminho is what turns the address into parameters: "/:orgId/:token" with
 * "/alfa/kkk" gives orgId "alfa" and token "kkk".
 */
const abrir = (caminho: string, endereco: string, pagina: React.ReactNode) =>
  render(
    <ProvedorDeAvisos>
      <MemoryRouter initialEntries={[endereco]}>
        <Routes>
          <Route path={caminho} element={pagina} />
        </Routes>
      </MemoryRouter>
    </ProvedorDeAvisos>,
  )
/**
 * The find queries wait for the field to appear, which covers the time the page takes to load.
 */
const escrever = async (rotulo: RegExp, texto: string) =>
  fireEvent.change(await screen.findByLabelText(rotulo), { target: { value: texto } })
const tocar = async (nome: string) => fireEvent.click(await screen.findByRole('button', { name: nome }))

test('quem se cadastrou sem ouvir que deu certo ouve-o ao seguir outra vez, sem outra foto', async () => {
  await banco.gravar('orgs/alfa/config/eventos_links', { cadastro: { atual: LINK, outros: [], revogados: [] } })
  abrir('/:orgId/:token', `/alfa/${LINK}`, <CadastroPrestadorPage />)
  await escrever(/^Nome completo/, 'Ana Lima')
  await escrever(/^CPF/, '529.982.247-25')
  await escrever(/^Telefone/, '21 99876-5432')
  await escrever(/^Chave PIX/, '529.982.247-25')
  fireEvent.click(screen.getByLabelText('Recepcionista'))
  fireEvent.click(screen.getByLabelText(/^Autorizo/))
  // Only now, with the form open and filled in: what gets lost is the answer to the registration
  // itself.
  perderRespostas()
  await tocar('Seguir para o rosto')
  await tocar('Tirar a foto')
  await screen.findByText(/^Sem conexão com o servidor/)
  // The second go never touches "Tirar a foto": the page must reach the welcome with what it
  // already has.
  await tocar('Seguir para o rosto')
  await screen.findByText(/^Pronto, Ana!/)
  // The first request did reach the database, so the repeat must find that registration and not
  // add a second one.
  expect(await banco.contar('orgs/alfa/prestadores')).toBe(1)
})

test('quem assinou o termo pela empresa sem ouvir que deu certo não desenha outra vez para um link que já serviu', async () => {
  // The event keeps only the digest of the token, while the address opened below carries the token
  // itself.
  await banco.gravar('orgs/alfa/eventos/n', {
    localId: 'l',
    localNome: 'Clube',
    data: '2026-10-20',
    status: 'Encerrado',
    horaInicio: '22:00',
    vagas: [],
    escalados: [],
    assinaturaEmpresaTokenHash: resumoDe(LINK),
    assinaturaEmpresaTokenValidoAte: '2099-01-01T00:00:00Z',
  })
  abrir('/:orgId/:eventoId/:token', `/alfa/n/${LINK}`, <AssinarEmpresaPage />)
  await escrever(/^Seu nome completo/, 'Rita Lopes')
  await tocar('Conferi, quero assinar')
  perderRespostas()
  await tocar('Confirmar assinatura')
  await screen.findByText(/^Sem conexão com o servidor/)
  // There is no second "Confirmar assinatura" after this: the page has to find out that the term
  // is already signed.
  await tocar('Conferi, quero assinar')
  await screen.findByText('Termo assinado ✔')
})
