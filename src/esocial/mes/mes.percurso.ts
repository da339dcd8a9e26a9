import { assentar } from '@ferramentas/percursos/assentar'
import { navegar } from '@ferramentas/percursos/gestos'
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { noServidor } from '@nuvem/cliente/funcoes'
import { expect, type Page } from '@playwright/test'
import { SERVICOS } from '@/cadastro/demonstracao/empresas'
import type { CompetenciaDoEsocial } from '@/cadastro/esocial/competencia'
import type { EventoEsocial } from '../tipos'
import { diferencasForaDaTolerancia } from './textosDaConferencia'

// A folha do mês passado já fechou, e ainda não foi ao governo.
percurso.use({ agora: '2026-11-05 18:00' })

const NO_GOVERNO = '/app/fechamento-folha?mes=2026-10&aba=governo'

async function confirmar(pagina: Page, botao: string | RegExp, naJanela: string | RegExp) {
  await pagina.getByRole('button', { name: botao }).click()
  await pagina.getByRole('dialog').getByRole('button', { name: naJanela }).click()
}

/** Com avisos a ler, a janela fica aberta. */
async function deixarOsAvisos(pagina: Page) {
  const janela = pagina.getByRole('dialog')
  const fechar = janela.getByRole('button', { name: 'Fechar' }).last()
  await expect(async () => {
    if (await fechar.isVisible()) await fechar.click({ timeout: 1_000 })
    await expect(janela).toBeHidden({ timeout: 1_000 })
  }).toPass()
}

async function gerarEAprovar(pagina: Page, botao: string, frase: string | RegExp) {
  await confirmar(pagina, botao, 'Gerar os rascunhos')
  await expect(pagina.getByText(frase)).toBeVisible()
  await deixarOsAvisos(pagina)
  await confirmar(pagina, /^Aprovar os rascunhos/, /^Aprovar/)
}

async function lancarDepoisDeFechar(pagina: Page, nome: string, lancar: () => Promise<unknown>) {
  await navegar(pagina, '/app/prefolha?mes=2026-10')
  await pagina.getByRole('region', { name: 'Pessoas do mês' }).getByText(nome).click()
  await pagina.getByRole('button', { name: 'Reabrir só esta pessoa' }).click()
  await pagina.getByLabel('Motivo da reabertura').fill('Faltou a gratificação do mês.')
  await pagina.getByRole('button', { name: 'Reabrir esta pessoa' }).click()
  const conta = pagina.getByText(/pela conta de agora: /)
  await conta.waitFor()
  await assentar(pagina)
  const antes = await conta.innerText()
  await lancar()
  await expect(conta).not.toHaveText(antes)
  await assentar(pagina)
  await pagina.getByRole('button', { name: 'Fechar de novo só esta pessoa' }).click()
  await pagina.getByLabel('Dia em que se paga a diferença').fill('30/10/2026')
  await pagina.getByRole('button', { name: 'Fechar com esta data' }).click()
  await expect(pagina.getByText('A versão paga ficou guardada')).toBeVisible()
}

percurso(
  'o RH gera, aprova e fecha o mês no eSocial; reabre, retifica uma pessoa e fecha de novo; e o 13º',
  async ({ abrir, servidor, nuvemDe }) => {
    const { banco } = servidor.meios
    const eventos = async (...filtros: [string, '==', unknown][]) =>
      (await banco.buscar(`${RAIZ}/esocial_eventos`, { filtros })) as EventoEsocial[]
    // Paga antes de o mês acabar: o que muda nela muda também o pagamento que se declara.
    await banco.atualizar(`${RAIZ}/folhas_fechadas/2026-10__${SERVICOS}`, { pagamentoEm: '2026-10-30' })
    const rh = await abrir('rh', NO_GOVERNO, { empresa: SERVICOS })

    const pedir = async (quem: 'rh' | 'financeiro', acao: string) =>
      noServidor<typeof import('../servidor/esocialAcao.funcao')>('esocialAcao', { nuvem: await nuvemDe(quem) })({
        acao,
        empresaId: SERVICOS,
        competencia: '2026-10',
      })
    await expect(pedir('financeiro', 'gerarMes')).rejects.toThrow()
    expect(await pedir('rh', 'fecharMes')).toMatchObject({ ok: false, motivo: 'Ainda não dá para fechar 10/2026.' })

    async function fecharOMes() {
      await expect(rh.getByText(/\b(\d+) de \1 com o aceite do governo/)).toHaveCount(2)
      await confirmar(rh, 'Fechar o mês', 'Fechar no eSocial')
      await expect(rh.getByText(/^\d+ freelancers trabalharam por diária em 10\/2026/)).toBeVisible()
      await deixarOsAvisos(rh)
      await expect(rh.getByText('Guias: calculadas num ensaio, não se pagam')).toHaveCount(2)
      await expect(rh.getByText('a folha bate com o governo')).toHaveCount(2)
    }
    await gerarEAprovar(rh, 'Gerar o mês', /\d+ S-1200 e \d+ S-1210 em rascunho\.$/)
    await fecharOMes()
    expect(await pedir('rh', 'gerarMes')).toMatchObject({ ok: false, motivo: expect.stringContaining('FECHADO') })

    await confirmar(rh, 'Reabrir', 'Reabrir no eSocial')
    await expect(rh.getByText('reaberto', { exact: true })).toBeVisible()
    const remuneracoes = await eventos(['competencia', '==', '2026-10'], ['codigo', '==', 'S-1200'])
    const [um] = remuneracoes.sort((a, b) => a.rotulo!.localeCompare(b.rotulo!))
    await lancarDepoisDeFechar(rh, um!.rotulo!, () =>
      banco.criar(`${RAIZ}/lancamentos_previa/gratificacao`, {
        competencia: '2026-10',
        empresaId: SERVICOS,
        situacao: 'ativo',
        origem: 'avulso',
        referencia: null,
        funcionarioId: um!.referencia!.funcionarioId,
        funcionarioNome: um!.rotulo,
        natureza: 'gratificacao',
        valorCentavos: 80_00,
        descricao: 'Gratificação',
        criadoEm: '2026-11-05T21:00:00.000Z',
      }),
    )
    expect(await pedir('rh', 'fecharMes')).toMatchObject({
      pendencias: [{ chave: 'S-1200.desatualizado' }, { chave: 'S-1210.desatualizado' }],
    })
    await navegar(rh, NO_GOVERNO)
    await gerarEAprovar(rh, 'Gerar o mês', '1 S-1200 e 1 S-1210 em rascunho (2 de retificação).')
    await fecharOMes()
    const versoes = await eventos(['chave', '==', um!.chave])
    expect(versoes.map(({ versao, situacao }) => `${versao} ${situacao}`).sort()).toEqual(['1 substituido', '2 aceito'])

    await navegar(rh, '/app/fechamento-folha?mes=2025-12&aba=decimo')
    await gerarEAprovar(rh, 'Gerar o 13º', /\d+ S-1200 e 0 S-1210 em rascunho\.$/)
    await confirmar(rh, 'Fechar o 13º', 'Fechar no eSocial')
    await expect
      .poll(() => banco.ler(`${RAIZ}/esocial_competencias/${SERVICOS}_falso_2025`))
      .toMatchObject({ situacao: 'fechada', indApuracao: 2, conferencia: { guias: { origem: 'governo' } } })
    const { conferencia } = (await banco.ler(
      `${RAIZ}/esocial_competencias/${SERVICOS}_falso_2025`,
    )) as CompetenciaDoEsocial
    expect(diferencasForaDaTolerancia(conferencia)).toEqual([])
    await confirmar(rh, 'Reabrir', 'Reabrir no eSocial')
    await expect(rh.getByRole('button', { name: 'Gerar o 13º' })).toBeEnabled()
  },
)
