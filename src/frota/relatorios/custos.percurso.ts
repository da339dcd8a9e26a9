import { readFile } from 'node:fs/promises'
import { escolher, navegar } from '@ferramentas/percursos/gestos'
import { CELULAR, percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { noServidor } from '@nuvem/cliente/funcoes'
import { expect, type Page } from '@playwright/test'
import { diaNoFuso } from '@/data/calendario/fuso'
import type { DespesaDeCampo } from '@/financeiro/reembolsar/tipos'
import { comMilhares } from '../regras/valores'
import type { Veiculo } from '../tipos'
import { enderecoDaFicha } from './enderecoDaFicha'

const botao = (pagina: Page, name: string) => pagina.getByRole('button', { name, exact: true })

percurso('da multa ao papel da indicação, e da baixa na oficina ao custo do carro', async ({ abrir, servidor }) => {
  const chefe = await abrir('operacoes', '/app/frota?aba=multas')
  await chefe.getByRole('row').filter({ hasText: 'faltam 3 dias' }).click()
  const multa = chefe.getByRole('dialog')
  await expect(multa).toContainText('retirou o carro às')
  await multa.getByRole('listitem').getByRole('button').click()
  await botao(chefe, 'Sim, foi esta pessoa').click()
  await expect(chefe.getByText('Condutor escolhido:')).toBeVisible()
  const [papel] = await Promise.all([chefe.waitForEvent('popup'), botao(chefe, 'Imprimir').click()])
  await expect(papel.getByText(/^vistoria veiculo-/)).toBeVisible()
  await papel.close()
  await botao(chefe, 'Marcar como indicada').click()
  await chefe.getByRole('dialog').last().getByRole('button', { name: 'Marcar como indicada' }).click()
  await expect(chefe.getByText('Multa marcada como indicada.')).toBeVisible()

  await navegar(chefe, '/app/frota?aba=manutencao')
  const naOficina = chefe.getByRole('row').filter({ hasText: 'Superaquecendo na subida' })
  const placa = (await naOficina.getByRole('cell').first().innerText()).trim()
  await naOficina.getByRole('button', { name: 'Resolver' }).click()
  await chefe.getByRole('menuitem', { name: 'Dar baixa na manutenção' }).click()
  const janela = chefe.getByRole('dialog')
  await janela.getByLabel('O que foi feito').fill('Troca da bomba d’água')
  const valor = janela.getByLabel('Valor (opcional)')
  // O conserto em garantia: custou zero, e não é um custo por lançar.
  await valor.fill('0')
  await expect(valor).toHaveValue('0,00')
  await valor.fill('35000')
  await janela.getByRole('button', { name: 'Dar baixa na manutenção' }).click()
  await expect(chefe.getByText('Baixa dada — o carro está liberado.')).toBeVisible()
  const veiculos = await servidor.meios.banco.buscar<{ placa: string }>(`${RAIZ}/veiculos`)
  const { id } = veiculos.find(veiculo => veiculo.placa === placa)!
  await navegar(chefe, `/app/frota?aba=ficha&ficha-carro=${id}`)
  await expect(chefe.locator('[data-indicador="Manutenção"]')).toContainText('R$ 350,00')

  // A conta da oficina trouxe outro valor.
  await navegar(chefe, '/app/frota?aba=manutencao')
  const pronta = chefe.getByRole('row').filter({ hasText: 'Troca da bomba d’água' })
  await pronta.getByRole('button', { name: 'Mais' }).click()
  await chefe.getByRole('menuitem', { name: 'Corrigir o valor' }).click()
  await expect(valor).toHaveValue('350,00')
  await valor.fill('85000')
  await janela.getByRole('button', { name: 'Corrigir o valor' }).click()
  await expect(pronta).toContainText('R$ 850,00')
})

percurso('o que o motorista pagou no posto volta para ele como reembolsado', async ({ abrir, servidor, nuvemDe }) => {
  const celular = await abrir('colaborador', '/app/vistoria-frota', CELULAR)
  await botao(celular, 'Abastecer').click()
  await celular.getByLabel('Litros').fill('30')
  await celular.getByLabel('Valor pago').fill('18000')
  await escolher(celular, 'Quem pagou', 'Paguei do meu bolso')
  await celular.getByLabel('Fotografar o cupom').setInputFiles({
    name: 'cupom.png',
    mimeType: 'image/png',
    buffer: Buffer.from(
      'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
      'base64',
    ),
  })
  await expect(celular.getByAltText('Foto do cupom')).toBeVisible()
  await botao(celular, 'Registrar').click()
  // Numa máquina ocupada, a tela não espera pelo servidor até o fim.
  await expect(
    celular.getByText(/o reembolso foi para a fila do financeiro|Abastecimento guardado no aparelho/),
  ).toBeVisible()
  await botao(celular, 'Meus últimos abastecimentos').click()
  await expect(celular.getByText('aguardando a aprovação do financeiro')).toBeVisible()

  const { banco } = servidor.meios
  const gasto = async () => {
    const gastos = await banco.buscar<DespesaDeCampo>(`${RAIZ}/despesas_campo`, {
      filtros: [['valorCentavos', '==', 180_00]],
      ordem: [['em', 'desc']],
    })
    return gastos.find(({ descricao }) => descricao.startsWith('Abastecimento'))
  }
  await expect.poll(gasto).toBeTruthy()
  const { id } = (await gasto())!
  const nuvem = await nuvemDe('financeiro')
  const decidir = noServidor<typeof import('@/financeiro/reembolsar/servidor/decidirDespesaDeCampo.funcao')>(
    'decidirDespesaDeCampo',
    { nuvem },
  )
  const hoje = diaNoFuso(servidor.agora())
  await decidir({ id, decisao: 'aprovar', em: hoje, centroCustoId: 'frota' })
  await expect(celular.getByText('Aprovado — a pagar no Contas a Pagar')).toBeVisible()
  await banco.atualizar(`${RAIZ}/despesas/campo_${id}`, { status: 'Pago', dataPagamento: hoje })
  await expect(celular.getByText('Reembolsado', { exact: true })).toBeVisible()
})

percurso(
  'mil km a mais no painel, corrigidos, deixam ficha, usos, relatório e planilha iguais',
  async ({ abrir, servidor }) => {
    const { banco } = servidor.meios
    const carros = await banco.buscar<Veiculo>(`${RAIZ}/veiculos`)
    const { id, placa, kmAtual, ultimaVistoria } = carros.find(
      ({ ultimaVistoria: ultima, kmAtual: km }) => ultima?.tipo === 'Devolução' && ultima.km === km,
    )!
    const admin = await abrir('admin', enderecoDaFicha(id))
    const naFicha = admin.locator('[data-indicador="Km no período"]')
    await expect(naFicha).toContainText(`km atual ${comMilhares(kmAtual)}`)
    const certa = await naFicha.innerText()

    const errado = kmAtual + 1_000
    await banco.atualizar(`${RAIZ}/vistorias/${ultimaVistoria!.id}`, { km: errado })
    await banco.atualizar(`${RAIZ}/veiculos/${id}`, { kmAtual: errado, 'ultimaVistoria.km': errado })
    await expect(naFicha).toContainText(`km atual ${comMilhares(errado)}`)

    await navegar(admin, `/app/frota?busca=${placa}`)
    await botao(admin, `Mais ações do ${placa}`).click()
    await admin.getByRole('menuitem', { name: 'Corrigir o km' }).click()
    const janela = admin.getByRole('dialog')
    await janela.getByRole('textbox', { name: 'Km certo, do painel' }).fill(String(kmAtual))
    await janela.getByRole('textbox', { name: 'Motivo' }).fill('Um dígito a mais no painel')
    await botao(admin, 'Corrigir').click()
    await expect(admin.getByText(`Km do ${placa} corrigido`)).toBeVisible()

    await navegar(admin, enderecoDaFicha(id))
    await expect.poll(() => naFicha.innerText()).toBe(certa)
    const [, km] = certa.split('\n').filter(Boolean)
    await navegar(admin, `/app/frota?aba=relatorios&relatorio-carro=${id}`)
    const doCarro = admin.getByRole('row').filter({ hasText: placa })
    await expect(doCarro.getByRole('cell').nth(1)).toHaveText(km!)
    const baixada = admin.waitForEvent('download')
    await botao(admin, 'Exportar CSV').first().click()
    expect(await readFile(await (await baixada).path(), 'utf8')).toContain(`;"${km!.replace('.', '')}";`)

    await navegar(admin, '/app/frota?aba=abastecimentos')
    await admin.getByRole('row').filter({ hasText: 'Cartão' }).first().click()
    await botao(admin, 'Apagar').click()
    await botao(admin, 'Apagar o abastecimento').click()
    await expect(admin.getByText('Abastecimento apagado.')).toBeVisible()
  },
)
