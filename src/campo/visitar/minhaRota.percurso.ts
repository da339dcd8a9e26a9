import { cortarRede, riscar } from '@ferramentas/percursos/gestos'
import { ABRE_SEM_REDE, CELULAR, percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { noServidor } from '@nuvem/cliente/funcoes'
import { expect, type Page } from '@playwright/test'
import { somarDias } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { type ExecucaoVisita, type ParadaDaRota, type RotaDeVisita, situacaoDaExecucaoVisita } from './visitaEstado'

percurso.describe.configure({ timeout: 240_000 })

const TELEFONE = { ...CELULAR, permissions: ['geolocation'] }
const FOTO = {
  name: 'foto.png',
  mimeType: 'image/png',
  buffer: Buffer.from(
    'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
    'base64',
  ),
}

const botao = (pagina: Page, name: string | RegExp) => pagina.getByRole('button', { name, exact: true })

const aqui = ({ lat, lng }: ParadaDaRota) => ({ latitude: lat, longitude: lng, accuracy: 8 })

/** Tudo o que um posto pede, da chegada à assinatura. */
async function visitar(celular: Page, { postoNome }: ParadaDaRota, ocorrencia?: string): Promise<void> {
  await expect(celular.getByRole('alert', { name: 'Você chegou ao posto' })).toContainText(postoNome)
  await botao(celular, 'Começar a visita').click()
  const posto = celular.getByRole('article', { name: postoNome })
  await posto.getByRole('button', { name: 'Fachada' }).click()
  await celular.getByLabel('Fotos da galeria').setInputFiles(FOTO)
  await botao(celular, 'Usar 1 foto').click()
  await expect(posto.getByRole('button', { name: /Fachada 1 foto/ })).toBeVisible()

  await posto.getByRole('button', { name: 'Supervisão do percurso' }).click()
  await botao(celular, 'Em ordem').click()
  await botao(celular, 'Enviar o checklist').click()
  await celular.getByRole('main').getByRole('button', { name: 'Voltar' }).click()

  if (ocorrencia) {
    await posto.getByRole('button', { name: 'Registrar ocorrência' }).click()
    await celular.getByLabel('O que aconteceu').fill(ocorrencia)
    await botao(celular, 'Registrar').click()
    await expect(posto.getByText(ocorrencia)).toBeVisible()
  } else await posto.getByRole('button', { name: 'Não houve' }).click()

  await posto.getByRole('button', { name: 'Resumo da visita' }).click()
  await botao(celular, 'Posto organizado e limpo.').click()
  await botao(celular, 'Guardar o resumo').click()
  await posto.getByRole('button', { name: 'Assinatura do responsável' }).click()
  await celular.getByLabel('Nome').fill('Sônia Prado')
  await botao(celular, 'Assinar').click()
  await riscar(celular.getByLabel('Quadro para assinar'))
  await botao(celular, 'Confirmar').click()
  await expect(posto.getByText(/^Concluída às/)).toBeVisible()
}

percurso(
  'três postos num dia: dois sem sinal, o terceiro fechado; a base recusa, e ele volta no dia seguinte',
  async ({ abrir, servidor, nuvemDe, irPara }) => {
    const { banco, arquivos } = servidor.meios
    const guardada = (await banco.ler<RotaDeVisita>(`${RAIZ}/rotas_visitas/rota-1`))!
    const [primeira, segunda, terceira] = guardada.paradas as [ParadaDaRota, ParadaDaRota, ParadaDaRota]
    await banco.atualizar(`${RAIZ}/rotas_visitas/rota-1`, { obrigacoes: ['Fachada'], permanenciaMinMin: null })
    await banco.atualizar(`${RAIZ}/checklists/${guardada.checklistId}`, {
      nome: 'Supervisão do percurso',
      itens: [{ id: 'i1', nome: 'Uniforme', tipo: 'conforme' }],
    })
    await banco.atualizar(`${RAIZ}/rotas_visitas/rota-1`, { checklistNome: 'Supervisão do percurso' })
    const daRota = async () => {
      const feitas = await banco.buscar<ExecucaoVisita>(`${RAIZ}/visitas_execucoes`, {
        filtros: [['rotaId', '==', 'rota-1']],
      })
      return feitas.at(-1)
    }

    const celular = await abrir('supervisor', '/app/minha-rota', {
      ...TELEFONE,
      ...ABRE_SEM_REDE,
      geolocation: aqui(primeira),
    })
    const iniciar = celular.getByRole('article', { name: guardada.nome }).getByRole('button', { name: 'Iniciar' })
    await iniciar.waitFor()
    // O sinal cai ainda antes de a rota começar, e a página se recarrega entre o primeiro posto e o segundo.
    await cortarRede(celular)
    await iniciar.click()
    await celular.getByRole('radio', { name: /^A pé/ }).check()
    await botao(celular, 'Começar a rota').click()
    await visitar(celular, primeira, 'Refletor queimado')

    await celular.context().setGeolocation(aqui(segunda))
    await celular.reload()
    await visitar(celular, segunda)
    await celular.context().setOffline(false)
    const completos = async () => (await daRota())?.visitas.filter(({ assinaturaResponsavel }) => assinaturaResponsavel)
    await expect.poll(async () => (await completos())?.length, { timeout: 60_000 }).toBe(2)
    const [, noSegundo] = (await daRota())!.visitas
    await expect.poll(async () => (await daRota())!.ultimaPosicao).toMatchObject({ lat: segunda.lat, lng: segunda.lng })
    const fotos = [...noSegundo!.obrigacoes[0]!.fotos, noSegundo!.assinaturaResponsavel!.dataUrl]
    for (const foto of fotos)
      await expect.poll(() => arquivos.ler(foto).catch(() => null), { timeout: 30_000 }).not.toBeNull()

    // O terceiro ficou por fazer: ele pede para encerrar, e outra pessoa recusa.
    await botao(celular, 'Encerrar a rota').click()
    await celular.getByLabel('Justificativa').fill('O posto fechou mais cedo hoje.')
    await botao(celular, 'Enviar à base').click()
    await expect(celular.getByText(/^Pedido enviado às/)).toBeVisible()
    // A tela mostra o pedido antes de ele chegar ao servidor.
    await expect.poll(async () => (await daRota())?.encerramento).toBeTruthy()
    const { id } = (await daRota())!
    const decidir = noServidor<typeof import('./servidor/decidirEncerramentoDaRota.funcao')>(
      'decidirEncerramentoDaRota',
      { nuvem: await nuvemDe('operacoes') },
    )
    await decidir({ execId: id, decisao: 'recusar', motivo: 'Volte amanhã, a partir das 8h.' })

    // Aberta no segundo posto, a tela de ontem diria que a pessoa saiu do terceiro.
    await celular.close()
    await irPara(`${somarDias(diaNoFuso(servidor.agora()), 1)} 09:00`)
    const deManha = await abrir('supervisor', '/app/minha-rota', { ...TELEFONE, geolocation: aqui(terceira) })
    const deOntem = deManha.getByRole('article', { name: guardada.nome })
    await expect(deOntem.getByText('Volte amanhã, a partir das 8h.')).toBeVisible()
    await deOntem.getByRole('button', { name: 'Continuar' }).click()
    await visitar(deManha, terceira)
    await deManha.context().setGeolocation(aqui(primeira))
    await expect(deManha.getByText('🏁 Rota concluída — todos os postos completos!')).toBeVisible()
    await expect.poll(async () => situacaoDaExecucaoVisita((await daRota())!)).toBe('concluida')
  },
)

percurso('quem vai com um carro da frota mostra o painel na saída e antes de fechar', async ({ abrir, servidor }) => {
  const { banco } = servidor.meios
  const celular = await abrir('supervisor', '/app/minha-rota', CELULAR)
  const fotografarPainel = async (km: string) => {
    await celular.getByLabel('Quilometragem do painel').fill(km)
    await botao(celular, 'Fotografar o painel *').click()
    await celular.getByLabel('Fotos da galeria').setInputFiles(FOTO)
    await botao(celular, 'Usar 1 foto').click()
  }
  await celular.getByRole('article', { name: 'Zona Sul' }).getByRole('button', { name: 'Iniciar' }).click()
  await botao(celular, 'Começar a rota').click()
  await expect(
    celular.getByText('Falta a foto do painel.').or(celular.getByText('Digite a quilometragem')).first(),
  ).toBeVisible()
  await fotografarPainel('9000000')
  await botao(celular, 'Começar a rota').click()
  await expect(celular.getByText(/^Rota iniciada com /)).toBeVisible()

  const iniciadas = () =>
    banco.buscar<ExecucaoVisita>(`${RAIZ}/visitas_execucoes`, { filtros: [['rotaId', '==', 'rota-1']] })
  await expect.poll(iniciadas).toHaveLength(1)
  const [rota] = await iniciadas()
  expect(rota).toMatchObject({ painelInicio: { km: 9_000_000 }, retiradaId: rota!.veiculo!.retiradaId })
  expect(rota!.retiradaId).toBeTruthy()
  const em = new Date(servidor.agora()).toISOString()
  const visitas = rota!.visitas.map(({ postoId }) => ({
    postoId,
    chegadaEm: em,
    saidaEm: em,
    obrigacoes: [],
    resumo: 'Em ordem',
    resumoEm: em,
    assinaturaResponsavel: { nome: 'Ana', cargo: null, dataUrl: 'x', em },
  }))
  await banco.atualizar(`${RAIZ}/visitas_execucoes/${rota!.id}`, { visitas })
  await expect(celular.getByText('3 de 3 postos completos')).toBeVisible()
  await botao(celular, 'Encerrar a rota').click()
  await fotografarPainel('9000042')
  await expect(celular.getByText('rodou 42 km')).toBeVisible()
  await botao(celular, 'Guardar o km').click()
  await expect(celular.getByText(/^🏁 Rota concluída — .* e o km do painel registrado\.$/)).toBeVisible()
  await expect(celular.getByRole('heading', { name: 'Relatórios dos postos' })).toBeVisible()
})
