import { CELULAR, percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { expect } from '@playwright/test'
import type { Funcionario } from '@/cadastro/tipos'
import { podeTerPortal } from '../acessos/podeTerPortal'

const SENHA = 'ronda das 22h'

percurso.use({ agora: '2026-12-01 09:00' })

percurso(
  'com o link do RH a pessoa cria a senha no celular e, no dia seguinte, entra com o CPF',
  async ({ abrir, servidor, irPara }) => {
    const { banco } = servidor.casa
    const comAcesso = new Set((await banco.buscar(`${RAIZ}/portal_pessoas`)).map(({ id }) => id))
    const { nome, cpf } = (await banco.buscar<Funcionario>(`${RAIZ}/funcionarios`)).find(
      pessoa => podeTerPortal(pessoa) && !comAcesso.has(pessoa.id),
    )!

    const rh = await abrir('rh', `/app/portal-colaborador?busca=${encodeURIComponent(nome)}`)
    const linha = rh.getByRole('row').filter({ hasText: nome })
    await expect(linha).toContainText('Sem acesso')
    await linha.getByRole('button', { name: 'Gerar link' }).click()
    const mensagem = await rh.getByRole('dialog').getByText('Este é o seu acesso ao Portal do Colaborador').innerText()
    const convite = /https?:\/\/\S+\/acesso\/\w+/.exec(mensagem)![0]

    const celular = await abrir('ninguem', convite, CELULAR)
    await celular.getByLabel('CPF').fill(cpf!)
    await celular.getByLabel('Crie a sua senha').fill(SENHA)
    await celular.getByRole('button', { name: 'Criar a senha e entrar' }).click()
    const barra = celular.getByRole('navigation', { name: 'Portal' })
    await expect(barra.getByRole('button', { name: 'Início' })).toHaveAttribute('aria-current', 'page')
    expect(new URL(celular.url()).pathname).toBe('/portal/demonstracao')
    await expect(linha).toContainText('Ativo')

    const outro = await abrir('ninguem', convite, CELULAR)
    await expect(outro.getByRole('alert')).toContainText('Este link não é válido')

    await barra.getByRole('button', { name: 'Mais' }).click()
    await celular.getByRole('button', { name: 'Sair do portal' }).click()
    await celular.getByRole('dialog').getByRole('button', { name: 'Sair', exact: true }).click()
    await expect(celular.getByRole('button', { name: 'Entrar', exact: true })).toBeVisible()
    await irPara('2026-12-02 07:00')
    await celular.getByLabel('CPF').fill(cpf!)
    await celular.getByLabel('Senha').first().fill(SENHA)
    await celular.getByRole('button', { name: 'Entrar', exact: true }).click()
    await expect(barra).toBeVisible()
  },
)
