/*
 * Walks through the whole life of a provider in real pages with a fake camera: sign-up, a
 * look-alike held for a decision, an invitation answered, and a PIX key change. The stages form
 * one chain, each using the records left by the one before, so their order cannot change. The
 * database is read directly to confirm what the pages did, and written directly to imitate the
 * office working while a page is open.
 */
import { percursoComCamera as percurso } from '@ferramentas/percursos/cameraFalsa'
import { escolher } from '@ferramentas/percursos/gestos'
import { CELULAR, RAIZ } from '@ferramentas/percursos/percurso'
import { noServidor } from '@nuvem/cliente/funcoes'
import { expect, type Page } from '@playwright/test'
import type { Prestador } from '@/cadastro/prestador'
import { descritorDeExemplo } from '@/ponto/rosto/demonstracao/descritorDeExemplo'
import type { LinksDosEventos } from '../links/conjuntoDeLinks'
import type { Evento } from '../tipos'

const CPF_DA_ANA = '529.982.247-25'
const CPF_DO_BETO = '111.444.777-35'

/**
 * The PIX key receives the person's own CPF because the form starts with key type 'cpf', which
 * accepts no other number. The helper ends at the button that leads to the face step; the caller
 * waits for the outcome.
 */
async function preencherCadastro(pagina: Page, nome: string, cpf: string): Promise<void> {
  await pagina.getByLabel('Nome completo').fill(nome)
  await pagina.getByLabel(/^CPF/).fill(cpf)
  await pagina.getByLabel('Telefone com DDD').fill('21 99876-5432')
  await pagina.getByText('Recepcionista', { exact: true }).click()
  await pagina.getByLabel(/^Chave PIX/).fill(cpf)
  await pagina.getByText(/^Autorizo/).click()
  await pagina.getByRole('button', { name: 'Seguir para o rosto' }).click()
}

/**
 * The optional s lets the same button be found with one case or with several.
 */
const abrirOsCasos = (pagina: Page) => pagina.getByRole('button', { name: /casos? a decidir$/ }).click()

percurso(
  'pelo link a pessoa se cadastra com o rosto, responde ao convite e pede outra chave, que só o financeiro aprova',
  async ({ abrir, servidor, camera, nuvemDe }) => {
    const { banco } = servidor.meios
    const links = (await banco.ler(`${RAIZ}/config/eventos_links`)) as LinksDosEventos
    // The filter compares the CPF exactly as stored, punctuation included. With no match the first
    // element is undefined, so callers that add ! rely on the ficha already existing.
    const fichaDe = async (cpf: string) =>
      (await banco.buscar(`${RAIZ}/prestadores`, { filtros: [['cpf', '==', cpf]] }))[0] as Prestador | undefined
    // The camera's device settings are spread last and win over those of CELULAR where both define
    // the same option.
    const celular = { ...CELULAR, ...camera.aparelho }

    const cadastro = `/cadastro-prestador/demonstracao/${links.cadastro!.atual}`
    const pessoa = await abrir('ninguem', cadastro, celular)
    await preencherCadastro(pessoa, 'Ana Lima', CPF_DA_ANA)
    // This wait covers the camera reading and the sending together, hence the 90 seconds.
    await pessoa.getByText('Pronto, Ana!').waitFor({ timeout: 90_000 })
    const ana = (await fichaDe(CPF_DA_ANA))!
    expect(ana).toMatchObject({ temBiometria: true, origemCadastro: 'link' })
    expect(ana.fotoUrl).toBeTruthy()

    // O mesmo rosto com outro CPF espera a coordenação; aceito, tem ficha e rosto na hora.
    await pessoa.goto(cadastro)
    await preencherCadastro(pessoa, 'Beto Reis', CPF_DO_BETO)
    await pessoa.getByText('Recebemos o seu cadastro.').waitFor({ timeout: 90_000 })
    const escritorio = await abrir('operacoes', '/app/prestadores')
    await abrirOsCasos(escritorio)
    const barrado = escritorio.getByRole('listitem').filter({ hasText: 'Beto Reis' })
    await expect(barrado).toContainText('Rosto parecido com Ana Lima')
    await barrado.getByRole('button', { name: 'Cadastrar agora' }).click()
    await escritorio.getByRole('dialog').getByRole('button', { name: 'Cadastrar agora' }).click()
    await expect(escritorio.getByText('Beto Reis cadastrado — já pode fazer check-in.')).toBeVisible()
    const beto = (await fichaDe(CPF_DO_BETO))!
    // Accepting the case must store the face as well as the ficha, so exactly one biometric record
    // has to point to Beto.
    const rostosDele = await banco.buscar(`${RAIZ}/biometria_eventos`, { filtros: [['funcionarioId', '==', beto.id]] })
    expect(rostosDele).toHaveLength(1)

    // Enquanto a operação edita a noite, a Ana confirma pelo link: a resposta sobrevive ao que se salva depois.
    const noite = ((await banco.buscar(`${RAIZ}/eventos`)) as Evento[])
      .filter(({ status, data }) => status === 'Planejado' && data > new Date(servidor.agora()).toISOString())
      .sort((a, b) => a.data.localeCompare(b.data))[0]!
    // Ana goes in at the end of escalados, which is why her answer is later read with at(-1).
    const escalada = { prestadorId: ana.id, nome: ana.nome, funcao: 'Recepcionista', confirmacao: 'convidado' as const }
    await banco.atualizar(`${RAIZ}/eventos/${noite.id}`, { escalados: [...noite.escalados, escalada] })
    // Ana signed up without an address. Making it mandatory now is what causes the invitation to
    // ask her for it.
    await banco.mesclar(`${RAIZ}/config/eventos`, { camposObrigatorios: ['endereco'] })
    const convite = await abrir('ninguem', `/confirmar/demonstracao/${noite.id}/${noite.conviteToken}`, celular)
    await convite.getByRole('button', { name: 'Responder com o meu rosto' }).click()
    // A Ana e o Beto têm o mesmo rosto: a página pergunta o CPF, que só basta depois de a coordenação refazer o dele.
    await convite.getByLabel('Seu CPF').fill(CPF_DA_ANA)
    // The samples are emptied along with the new descriptor, so no sample of the shared face stays
    // behind in Beto's record. The update has to land before 'Continuar', when the server compares
    // the faces again.
    const refeito = { descriptor: descritorDeExemplo('beto'), amostras: [] }
    await banco.atualizar(`${RAIZ}/biometria_eventos/${rostosDele[0]!.id}`, refeito)
    await convite.getByRole('button', { name: 'Continuar' }).click()
    // O que a pessoa preencheu vai com a resposta, sem outro botão.
    await convite.getByLabel('Endereço (rua, nº, bairro)').fill('Rua da Ana, 7')
    await convite.getByRole('button', { name: 'Confirmo a minha presença' }).click()
    await expect(convite.getByText('Presença confirmada, Ana!')).toBeVisible()
    await expect(convite.getByText('Complete aqui mesmo')).toBeHidden()
    expect(await fichaDe(CPF_DA_ANA)).toMatchObject({ endereco: 'Rua da Ana, 7' })
    const depois = (await banco.ler(`${RAIZ}/eventos/${noite.id}`)) as Evento
    expect(depois.escalados.at(-1)).toMatchObject({ prestadorId: ana.id, confirmacao: 'confirmado', viaLink: true })

    // Writes the address straight to the ficha, as an edit made elsewhere. It is used once before
    // Ana opens the update page and once while she has it open.
    const oEscritorioCorrige = (endereco: string) => banco.atualizar(`${RAIZ}/prestadores/${ana.id}`, { endereco })
    await oEscritorioCorrige('Rua A, 1')
    await pessoa.goto(`/atualizar-cadastro/demonstracao/${links.atualizacao!.atual}`)
    await pessoa.getByLabel('Seu CPF').fill(CPF_DA_ANA)
    await pessoa.getByRole('button', { name: 'Confirmar o meu rosto' }).click()
    await pessoa.getByText('Trocar a chave PIX').click({ timeout: 90_000 })
    // The page was loaded with 'Rua A, 1'. Ana touches only the PIX key, so saving must not bring
    // that older address back over 'Rua B, 2'.
    await oEscritorioCorrige('Rua B, 2')
    await escolher(pessoa, 'Tipo da chave', 'E-mail')
    await pessoa.getByLabel('Chave PIX nova').fill('ana@example.com')
    await pessoa.getByRole('button', { name: 'Salvar' }).click()
    await expect(pessoa.getByText('vale depois que a coordenação conferir')).toBeVisible()
    // The ficha still pays to the old key after the save; the new one exists only in the pending
    // request.
    expect(await fichaDe(CPF_DA_ANA)).toMatchObject({ pixChave: CPF_DA_ANA, endereco: 'Rua B, 2' })

    // Calls the server function directly with the operacoes session, so the refusal proves a rule
    // of the server and not just a button hidden on the page.
    const decidir = noServidor<typeof import('../prestadores/servidor/acaoDoPrestador.funcao')>('acaoDoPrestador', {
      nuvem: await nuvemDe('operacoes'),
    })
    // The request is identified by its em value, so a decision applies to the request that was
    // read and must carry the same value.
    const { em } = (await fichaDe(CPF_DA_ANA))!.alteracaoPendente!
    await expect(decidir({ acao: 'aprovarPedido', prestadorId: ana.id, pedidoEm: em })).rejects.toMatchObject({
      code: 'permission-denied',
    })
    const financeiro = await abrir('financeiro', '/app/prestadores')
    await abrirOsCasos(financeiro)
    const pedido = financeiro.getByRole('listitem').filter({ hasText: 'Ana Lima' }).first()
    await pedido.getByRole('button', { name: 'Aprovar' }).click()
    await financeiro.getByRole('button', { name: 'Aprovar a troca' }).click()
    await expect(financeiro.getByText('Troca de Ana aprovada.')).toBeVisible()
    // Only now, after finance has approved, does the key in the ficha change.
    expect((await fichaDe(CPF_DA_ANA))!.pixChave).toBe('ana@example.com')
  },
)
