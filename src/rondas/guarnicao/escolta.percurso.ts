import { DESCRITOR_DA_PRIMEIRA, percursoComCamera } from '@ferramentas/percursos/cameraFalsa'
import { percursoComCorreio } from '@ferramentas/percursos/correio'
import { riscar } from '@ferramentas/percursos/gestos'
import { CELULAR, RAIZ } from '@ferramentas/percursos/percurso'
import { guardarSenha } from '@nuvem/servidor/contas/senhas'
import { expect, mergeTests, type Page } from '@playwright/test'
import { diaNoFuso } from '@/data/calendario/fuso'
import { AMBIENTE_DE_DEMONSTRACAO, QUEM_ENTRA } from '@/data/demonstracao/quemEntra'
import { caminhoDoAcompanhamento, destinoDaEscolta } from '../cliente/servidor/acompanhamento'
import type { Escolta, EventoDeEscolta } from '../escolta/tipos'

const percurso = mergeTests(percursoComCorreio, percursoComCamera)
percurso.describe.configure({ timeout: 240_000 })

const DEMORA = { timeout: 60_000 }
const { uid, funcionarioId } = QUEM_ENTRA.colaborador
const CLIENTE = 'compras@porto.example'
const TELEFONE = { ...CELULAR, permissions: ['geolocation'], geolocation: { latitude: -22.9, longitude: -43.2 } }
const foto = {
  name: 'foto.png',
  mimeType: 'image/png',
  buffer: Buffer.from(
    'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
    'base64',
  ),
}

const botao = (pagina: Page, name: string | RegExp) => pagina.getByRole('button', { name, exact: true })
const assinar = async (pagina: Page, confirmar: string) => {
  await riscar(pagina.getByLabel('Quadro para assinar'))
  await botao(pagina, confirmar).click()
}

async function material(celular: Page, pessoa: string): Promise<void> {
  for (const qual of ['Arma', 'Colete', 'Munição'])
    await celular.getByRole('group', { name: qual }).locator('input').setInputFiles(foto)
  await celular.getByLabel(pessoa).fill('Marta da base')
}

async function vistoriar(celular: Page, km: number): Promise<void> {
  await celular.getByLabel('Quilometragem do painel').fill(String(km), DEMORA)
  await celular.getByLabel('Fotografar o painel').setInputFiles(foto)
  await celular.getByRole('radio', { name: '1/2' }).click()
  await botao(celular, 'Marcar o restante como sem avaria').click()
  await botao(celular, 'Assinar e registrar').click()
  await assinar(celular, 'Registrar')
}

percurso(
  'a guarnição confere o material e a viatura, sai, avisa a central, entrega e devolve; o cliente dá a baixa',
  async ({ abrir, camera, servidor, smtp }) => {
    const { banco, links } = servidor.casa
    const agora = (mais = 0) => new Date(servidor.agora() + mais).toISOString()
    await banco.atualizar(`${RAIZ}/funcionarios/${funcionarioId}`, {
      cnvValidade: '2999-01-01',
      cursoEscoltaValidade: '2999-01-01',
    })
    await banco.gravar(`${RAIZ}/biometria/do-chefe`, { funcionarioId, ativo: true, descriptor: DESCRITOR_DA_PRIMEIRA })
    await banco.gravar(`${RAIZ}/veiculos/viatura`, {
      placa: 'ESC1A23',
      modelo: 'SUV',
      situacao: 'ativo',
      tipo: 'carro',
      kmAtual: 45_000,
    })
    await banco.gravar(`${RAIZ}/ativos/arma`, {
      categoria: 'Arma de fogo',
      especificacoes: { validadeCR: '2999-01-01' },
    })
    await banco.gravar(`${RAIZ}/ativos/colete`, {
      categoria: 'Colete balístico',
      especificacoes: { validadeCA: '2999-01-01' },
    })
    const lugar = (nome: string, lat: number) => ({ nome, endereco: `Rua do ${nome}`, lat, lng: -43.2 })
    await banco.gravar(`${RAIZ}/escoltas/missao`, {
      codigo: 'ESC-2026-0900',
      status: 'planejada',
      clienteId: 'cliente-01',
      clienteNome: 'Porto Seco',
      carga: { descricao: 'Eletrônicos' },
      origem: lugar('Depósito', -22.9),
      destino: lugar('Porto', -22.8),
      pontos: [{ id: 'p1', ...lugar('Pedágio', -22.85) }],
      saidaPrevista: `${diaNoFuso(servidor.agora())}T22:00`,
      ufAutorizada: 'RJ',
      viaturas: [{ veiculoId: 'viatura', placa: 'ESC1A23', nome: 'SUV' }],
      equipe: [
        {
          uid,
          funcionarioId,
          nome: 'Ivo Prado',
          veiculoId: 'viatura',
          papel: 'chefe',
          armaId: 'arma',
          armaDesc: 'Revólver nº 77',
          coleteId: 'colete',
          coleteDesc: 'Colete nº 12',
        },
      ],
      equipeUids: [uid],
      guarnicaoReduzida: { porNome: 'Marta', em: agora() },
      baixaPeloCliente: true,
      confirmacaoFacial: true,
      temContraSenha: true,
    })
    const missao = async () => (await banco.ler<Escolta>(`${RAIZ}/escoltas/missao`))!
    const eventos = async () =>
      (
        await banco.buscar<EventoDeEscolta>(`${RAIZ}/escoltas_eventos`, { filtros: [['escoltaId', '==', 'missao']] })
      ).map(({ tipo }) => tipo)

    const celular = await abrir('colaborador', '/app/minha-escolta?missao=missao', {
      ...TELEFONE,
      ...camera.aparelho,
    })
    await celular.getByText('Confirmar a arma e o colete').click(DEMORA)
    await material(celular, 'Quem entregou o material a você')
    await botao(celular, 'Confirmar a arma e o colete').last().click()
    await celular.getByText('Arma e colete confirmados', { exact: true }).waitFor(DEMORA)
    await celular.getByText('Vistoria da viatura ESC1A23').click()
    await vistoriar(celular, 45_010)
    await expect.poll(async () => (await missao()).vistorias?.viatura?.retiradaId, DEMORA).toBeTruthy()
    await celular.getByRole('button', { name: /Iniciar a missão/ }).click(DEMORA)
    await botao(celular, 'Ler rosto de Ivo Prado').click(DEMORA)
    await celular.getByText('Conferido').waitFor(DEMORA)
    await botao(celular, 'Iniciar a missão').last().click()

    const central = await abrir('operacoes', '/app/escoltas?missao=missao')
    const naCentral = central.getByLabel('Eventos da missão')
    await expect(naCentral.getByText('Missão iniciada')).toBeVisible(DEMORA)
    await botao(celular, 'Passei por Pedágio').click(DEMORA)
    // Sem sinal, a parada espera no telefone e vai sozinha.
    await celular.context().setOffline(true)
    await botao(celular, 'Parei').click()
    await botao(celular, 'Abastecimento').click()
    await expect(celular.getByText(/^Parada guardada no aparelho \(Abastecimento\)/)).toBeVisible(DEMORA)
    await celular.context().setOffline(false)
    await expect(naCentral.getByText(/Abastecimento/)).toBeVisible(DEMORA)
    await banco.atualizar(`${RAIZ}/escoltas/missao`, {
      provaVida: {
        proximaEm: '',
        pendenteDesde: agora(),
        pendenteAte: agora(5 * 60_000),
        contagem: 1,
      },
    })
    await botao(celular, 'Estou bem').waitFor(DEMORA)
    await botao(celular, 'Estou bem').click()
    await expect(botao(celular, 'Estou bem')).toBeHidden(DEMORA)
    const panico = botao(celular, 'Segure 3 segundos para pânico')
    await panico.hover()
    await celular.mouse.down()
    await expect(panico.locator('[data-desfecho]')).toHaveAttribute('data-desfecho', 'chegou', DEMORA)
    await celular.mouse.up()
    await expect(naCentral.getByText(/Pânico/)).toBeVisible(DEMORA)
    await expect(celular.getByText('O que já aconteceu').locator('..')).not.toContainText('Pânico')
    expect((await eventos()).toSorted()).toEqual(['estou_bem', 'iniciada', 'panico', 'parada', 'ponto'])

    await botao(celular, 'Entregar a carga').click()
    await celular.getByLabel('Quem recebeu').fill('Carlos Dias')
    await botao(celular, 'Assinar na tela').click()
    await assinar(celular, 'Usar esta assinatura')
    await botao(celular, 'Registrar a entrega').click()
    await celular.getByText('Devolver a arma e o colete').click(DEMORA)
    await material(celular, 'Quem está recebendo o material de volta')
    await celular.getByRole('radio', { name: 'Sim, íntegro' }).click()
    await botao(celular, 'Confirmar a devolução').click()
    await celular.getByText('Vistoria de devolução da ESC1A23').click(DEMORA)
    await vistoriar(celular, 45_060)
    await celular.getByRole('button', { name: /Encerrar a missão/ }).click(DEMORA)
    await botao(celular, 'Encerrar a missão').last().click()
    await expect.poll(async () => (await missao()).status, DEMORA).toBe('encerrada')

    await banco.gravar(caminhoDoAcompanhamento(AMBIENTE_DE_DEMONSTRACAO, 'missao'), {
      emails: [CLIENTE],
      contraSenha: await guardarSenha('girassol'),
    })
    const token = await links.criar(destinoDaEscolta(AMBIENTE_DE_DEMONSTRACAO, 'missao'), 1)
    const cliente = await abrir('ninguem', `/escolta/${token}`, CELULAR)
    await cliente.getByLabel('Seu e-mail').fill(CLIENTE, DEMORA)
    await botao(cliente, 'Receber o código').click()
    await cliente.getByLabel('Código recebido').waitFor(DEMORA)
    const carta = () => smtp.cartas.find(({ para }) => para.includes(CLIENTE))
    await expect.poll(carta, DEMORA).toBeDefined()
    await cliente.getByLabel('Código recebido').fill(/\b\d{6}\b/.exec(carta()!.texto)![0])
    await botao(cliente, 'Abrir o relatório').click()
    await cliente.getByLabel('Seu nome').fill('Bia Nunes', DEMORA)
    await botao(cliente, 'Assinar na tela').click()
    await assinar(cliente, 'Usar esta assinatura')
    await cliente.getByLabel('Contra-senha').fill('rosa')
    await botao(cliente, 'Dar baixa').click()
    await expect(cliente.getByText(/^A contra-senha não confere/)).toBeVisible(DEMORA)
    await cliente.getByLabel('Contra-senha').fill('girassol')
    await botao(cliente, 'Dar baixa').click()
    await expect(cliente.getByText(/^Baixa dada por Bia Nunes/)).toBeVisible(DEMORA)
  },
)
