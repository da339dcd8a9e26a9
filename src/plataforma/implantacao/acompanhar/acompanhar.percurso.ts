/*
 * Walks an implantation through the browser, from the first people added to the link up to its
 * closing, and checks the database after the decisions are made. The company starts with older
 * values, so the client's answers disagree with them and the team has to choose. All steps share
 * one page and one environment, so each relies on the state the previous ones left.
 */
import { percurso } from '@ferramentas/percursos/percurso'
import { expect, type Page } from '@playwright/test'
import type { Empresa } from '@/cadastro/tipos'
import { abrirClienteProprio, NORTE, SUL } from '@/contador/paraPercursos'
import { criarConta } from '@/contador/paraTestes'
import { listaRespondida, terminarAsAreas } from '../paraTestes'
import { areasDaImplantacao } from '../tipos'

const botao = (pagina: Page, nome: string | RegExp) => pagina.getByRole('button', { name: nome, exact: true })

const ENDERECO = { cep: '20040002', logradouro: 'Rua A', numero: '10', cidade: 'Recife', uf: 'PE' }

percurso(
  'da primeira pessoa ao termo: o que o cliente respondeu entra como a equipe decidiu',
  async ({ abrir, servidor }) => {
    const { banco } = servidor.meios
    const { orgId, raiz } = await abrirClienteProprio(servidor)
    // These differ from the answers given further down; an empty field would be filled in without
    // asking, and there would be nothing to decide.
    const antes = { telefone: '(21) 3333-0001', emailContato: 'antigo@sul.example', nomeFantasia: 'Sul' }
    await banco.mesclar(`${raiz}/empresas/${SUL}`, antes)

    const equipe = await abrir(
      await criarConta(servidor.meios, 'equipe@plataforma.example', { equipe: true }),
      '/console?secao=implantacao',
    )
    await equipe.getByRole('row', { name: /Grupo Aurora/ }).click()
    await botao(equipe, 'Iniciar a implantação').click()
    await botao(equipe, 'Mandar os links').click()
    const novaPessoa = equipe.getByRole('form', { name: 'Adicionar pessoas ao link' })
    // Text that is not an address must be refused by name before the valid pair goes in.
    await novaPessoa.getByLabel('E-mail').fill('bia')
    await botao(equipe, 'Adicionar').click()
    await expect(novaPessoa.getByText('Confira: bia não é um e-mail.')).toBeVisible()
    // One field takes several people separated by a comma, with or without a name before the
    // address.
    await novaPessoa.getByLabel('E-mail').fill('Bia Lima <bia@sul.example>, caio@sul.example')
    await botao(equipe, 'Adicionar').click()
    await expect(equipe.getByText('2 pessoas na lista.')).toBeVisible()
    await expect(equipe.getByText('5 de 5 áreas com responsável')).toBeVisible()

    // The answers come in through a server helper and not through the client's own screens. The
    // phone is given as bare digits on purpose: the final check expects it formatted.
    await terminarAsAreas(servidor.meios, orgId, {
      empresas: listaRespondida({
        sul: {
          nome: 'Sul',
          cnpj: '11222333000181',
          telefone: '2133330002',
          email: 'novo@sul.example',
          nomeFantasia: 'SulVig',
          ...ENDERECO,
        },
        norte: { nome: 'Norte Limpeza Ltda', cnpj: '11444777000161', ...ENDERECO },
      }),
    })
    // Waiting for each area's own message keeps the next click from running ahead of the one being
    // checked.
    for (const { rotulo } of areasDaImplantacao) {
      await botao(equipe, `Abrir ${rotulo}`).click()
      await botao(equipe, 'Conferir área').click()
      await botao(equipe, 'Conferir').click()
      await expect(equipe.getByText(`${rotulo}: área conferida.`)).toBeVisible()
    }

    const decidir = async (nome: string, frase: string) => {
      await botao(equipe, nome).first().click()
      await expect(equipe.getByText(frase).first()).toBeVisible()
    }
    await decidir('Usar a resposta: Telefone', 'A resposta entrou no sistema.')
    await decidir('Manter o sistema: E-mail', 'Ficou como está no sistema.')
    await decidir('Usar a resposta: Nome fantasia', 'A resposta entrou no sistema.')
    await decidir('Manter o sistema: Razão social', 'Ficou como está no sistema.')
    await equipe.getByRole('radio', { name: /^Tudo/ }).click()
    await decidir('Desfazer: Nome fantasia', 'Voltou ao que era antes.')
    // After the undo, only the phone differs from the starting values: the e-mail was kept and the
    // trade name went back to "Sul". Polling repeats the read until the write shows up.
    await expect
      .poll(() => banco.ler<Empresa>(`${raiz}/empresas/${SUL}`))
      .toMatchObject({
        ...antes,
        telefone: '(21) 3333-0002',
        nome: 'Sul Vigilância Ltda',
      })
    // No decision is made for Norte in this test, so its city has to arrive with the checking of
    // the areas; the answered `cidade` is stored as `municipio`.
    await expect
      .poll(async () => (await banco.ler<Empresa>(`${raiz}/empresas/${NORTE}`))?.enderecoPartes?.municipio)
      .toBe('Recife')

    // The wait begins before the click, since a popup that opened first would be missed.
    const termo = equipe.waitForEvent('popup')
    await botao(equipe, 'Imprimir').click()
    await expect((await termo).getByText('Concluída', { exact: true })).toBeVisible()
    await botao(equipe, 'Encerrar a implantação').click()
    await botao(equipe, 'Encerrar').click()
    await expect(equipe.getByText('implantação encerrada', { exact: true })).toBeVisible()
  },
)
