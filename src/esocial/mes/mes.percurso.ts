import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { noServidor } from '@nuvem/cliente/funcoes'
import { type ComLinhas, juntarLinhas, separarLinhas } from '@nuvem/comum/linhas'
import { expect, type Page } from '@playwright/test'
import { DECIMO_COM_LINHAS, idDoDecimoFechado } from '@/afastamentos/decimo/decimoFechado'
import { SERVICOS } from '@/cadastro/demonstracao/empresas'
import { abrirNaEmpresa } from '@/folha/fechamento/paraPercursos'
import { FOLHA_COM_LINHAS, idDaFolhaFechada } from '@/folha/folhaFechada'
import type { EventoEsocial } from '../tipos'

percurso.use({ agora: '2026-11-30 18:00' })

/** Os instantes do banco não voltam a ele por aqui. */
const semInstantes = (_campo: string, valor: unknown) =>
  valor && typeof valor === 'object' && '$i' in valor ? undefined : valor

async function confirmar(pagina: Page, botao: string | RegExp, naJanela: string | RegExp) {
  await pagina.getByRole('button', { name: botao }).click()
  await pagina.getByRole('dialog').getByRole('button', { name: naJanela }).click()
}

/** Com avisos a ler, a janela fica aberta. */
async function gerarEAprovar(pagina: Page, botao: string, frase: string) {
  await confirmar(pagina, botao, 'Gerar os rascunhos')
  await expect(pagina.getByText(frase)).toBeVisible()
  await pagina.keyboard.press('Escape')
  await confirmar(pagina, /^Aprovar os rascunhos/, /^Aprovar/)
}

percurso(
  'o RH gera, aprova e fecha o mês no eSocial; reabre, retifica uma pessoa e fecha de novo; e o 13º',
  async ({ abrir, servidor, nuvemDe }) => {
    const { banco } = servidor.casa
    const ler = <T, Campo extends keyof T & string>(forma: ComLinhas<T, Campo>, id: string) =>
      juntarLinhas(forma, id, (colecao, filtro) => banco.buscar(`${RAIZ}/${colecao}`, { filtros: [filtro] }))
    async function gravar(documentos: ReturnType<typeof separarLinhas>) {
      for (const { colecao, id, dados } of documentos.toReversed())
        await banco.gravar(`${RAIZ}/${colecao}/${id}`, JSON.parse(JSON.stringify(dados, semInstantes)))
    }
    const { id: deSetembro, ...setembro } = (await ler(FOLHA_COM_LINHAS, idDaFolhaFechada('2026-09', SERVICOS)))!
    const { id: doDecimo, ...decimo } = (await ler(DECIMO_COM_LINHAS, idDoDecimoFechado(2025, 'anual', SERVICOS)))!
    // Três pessoas bastam: setembro, pago em setembro, sai do caminho, e outubro paga a si mesmo.
    const tres = setembro.linhas.filter(({ r }) => !r.ferias && r.descontoVT > 100).slice(0, 3)
    const outubro = { ...setembro, competencia: '2026-10', pagamentoEm: '2026-10-30' }
    const fecharFolha = (linhas: typeof tres) =>
      gravar(separarLinhas(FOLHA_COM_LINHAS, idDaFolhaFechada('2026-10', SERVICOS), { ...outubro, linhas }, 'percurso'))
    await banco.atualizar(`${RAIZ}/folhas_fechadas/${deSetembro}`, { pagamentoEm: '2026-09-30' })
    await fecharFolha(tres)
    const deDuas = { ...decimo, linhas: decimo.linhas.slice(0, 2) }
    await gravar(separarLinhas(DECIMO_COM_LINHAS, doDecimo, deDuas, 'percurso'))

    const pedir = async (quem: 'rh' | 'financeiro', acao: string) =>
      noServidor<typeof import('../servidor/esocialAcao.funcao')>('esocialAcao', { nuvem: await nuvemDe(quem) })({
        acao,
        ...{ empresaId: SERVICOS, competencia: '2026-10' },
      })
    await expect(pedir('financeiro', 'gerarMes')).rejects.toThrow()
    expect(await pedir('rh', 'fecharMes')).toMatchObject({ ok: false, motivo: 'Ainda não dá para fechar 10/2026.' })

    const rh = await abrir('rh', '/app/funcionarios')
    await abrirNaEmpresa(rh, SERVICOS, '/app/fechamento-folha?mes=2026-10&aba=governo')
    async function fecharOMes() {
      await expect(rh.getByText('3 de 3 com o aceite do governo')).toHaveCount(2)
      await confirmar(rh, 'Fechar o mês', 'Fechar no eSocial')
      await expect(rh.getByText('Guias: calculadas pelo governo')).toHaveCount(2)
      await expect(rh.getByText('a folha bate com o governo')).toBeVisible()
    }
    await gerarEAprovar(rh, 'Gerar o mês', '3 S-1200 e 3 S-1210 em rascunho.')
    await fecharOMes()
    expect(await pedir('rh', 'gerarMes')).toMatchObject({ ok: false, motivo: expect.stringContaining('FECHADO') })

    await confirmar(rh, 'Reabrir', 'Reabrir no eSocial')
    await expect(rh.getByText('reaberto', { exact: true })).toBeVisible()
    const { r, funcionarioId } = tres[0]!
    await fecharFolha(
      tres.with(0, {
        ...tres[0]!,
        r: { ...r, descontoVT: r.descontoVT - 100, descontos: r.descontos - 100, liquido: r.liquido + 100 },
      }),
    )
    expect(await pedir('rh', 'fecharMes')).toMatchObject({
      pendencias: [{ chave: 'S-1200.desatualizado' }, { chave: 'S-1210.desatualizado' }],
    })
    await gerarEAprovar(rh, 'Gerar o mês', '1 S-1200 e 1 S-1210 em rascunho (2 de retificação).')
    await fecharOMes()
    const versoes = await banco.buscar<EventoEsocial>(`${RAIZ}/esocial_eventos`, {
      filtros: [['chave', '==', `S-1200|falso|${SERVICOS}|${funcionarioId}_2026-10`]],
    })
    expect(versoes.map(({ versao, situacao }) => `${versao} ${situacao}`).sort()).toEqual(['1 substituido', '2 aceito'])

    await rh.goto('/app/fechamento-folha?mes=2025-12&aba=decimo')
    await gerarEAprovar(rh, 'Gerar o 13º', '2 S-1200 e 0 S-1210 em rascunho.')
    await confirmar(rh, 'Fechar o 13º', 'Fechar no eSocial')
    await expect
      .poll(() => banco.ler(`${RAIZ}/esocial_competencias/${SERVICOS}_falso_2025`))
      .toMatchObject({
        situacao: 'fechada',
        indApuracao: 2,
        conferencia: { trabalhador: { conferidos: 10 }, empresa: { conferidos: 2 } },
      })
  },
)
