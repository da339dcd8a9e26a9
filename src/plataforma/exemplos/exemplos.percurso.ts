import { navegar } from '@ferramentas/percursos/gestos'
import { percurso } from '@ferramentas/percursos/percurso'
import { expect, type Page } from '@playwright/test'
import { abrirClienteProprio } from '@/contador/paraPercursos'
import { criarConta } from '@/contador/paraTestes'

const botao = (pagina: Page, nome: string | RegExp) => pagina.getByRole('button', { name: nome })

percurso('os exemplos enchem um cliente novo, e saem deixando só o que é dele', async ({ abrir, servidor }) => {
  const { meios } = servidor
  const { raiz } = await abrirClienteProprio(servidor)
  await meios.banco.gravar(`${raiz}/clientes/c`, { nome: 'Padaria do Sul', cnpj: '11222333000181', status: 'Ativo' })
  await meios.banco.gravar(`${raiz}/postos/p`, { nome: 'Loja da Padaria', clienteId: 'c', status: 'Ativo' })
  await meios.banco.gravar(`${raiz}/funcionarios/f`, { nome: 'Rita Prado', cpf: '52998224725', status: 'Ativo' })

  const equipe = await abrir(
    await criarConta(meios, 'equipe@plataforma.example', { equipe: true }),
    '/console?secao=suporte',
  )
  await equipe.getByRole('listitem').filter({ hasText: 'Grupo Aurora' }).getByRole('button').click()
  const janela = equipe.getByRole('dialog')
  await janela.getByRole('combobox', { name: 'Motivo' }).click()
  await equipe.getByRole('option', { name: 'Demonstração do sistema' }).click()
  await janela.getByRole('button', { name: 'Entrar' }).click()
  await expect(botao(equipe, 'Voltar ao console')).toBeVisible()

  await navegar(equipe, '/app/gerador')
  await expect(equipe.getByText('Tudo aqui acontece em “Grupo Aurora”.')).toBeVisible()
  await botao(equipe, 'Gerar dados de exemplo').click()
  await expect(equipe.getByText('Clique novamente para confirmar.')).toBeVisible()
  await botao(equipe, 'Gerar dados de exemplo').click()
  await equipe.getByText('✅ Concluído!').waitFor({ timeout: 60_000 })

  const VISTOS = {
    clientes: ['Padaria do Sul', 'Shopping Praça do Mirante'],
    postos: ['Loja da Padaria', 'Ronda Noturna (Condomínio)'],
    funcionarios: ['Rita Prado', 'Helena Ximenes'],
    'faturamento-faturas': ['Condomínio Residencial Vila das Palmeiras'],
    despesas: ['Materiais de limpeza'],
    chamados: ['Portão emperrado'],
  }
  for (const [tela, nomes] of Object.entries(VISTOS)) {
    await navegar(equipe, `/app/${tela}`)
    for (const nome of nomes) await expect(equipe.getByText(nome).first()).toBeVisible()
  }

  await navegar(equipe, '/app/gerador')
  await botao(equipe, 'Procurar dados de exemplo').click()
  await expect(equipe.getByText('Encontrei 40 registros de demonstração.')).toBeVisible()
  await botao(equipe, 'Apagar 40 registros').click()
  await equipe.getByText('O sistema está pronto para produção.').waitFor({ timeout: 60_000 })
  const nomesEm = async (colecao: string) =>
    (await meios.banco.buscar<{ nome: string }>(`${raiz}/${colecao}`)).map(({ nome }) => nome)
  expect(await nomesEm('clientes')).toEqual(['Padaria do Sul'])
  expect(await nomesEm('postos')).toEqual(['Loja da Padaria'])
  expect(await nomesEm('funcionarios')).toEqual(['Rita Prado'])
})
