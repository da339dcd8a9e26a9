import { assentar } from '@ferramentas/percursos/assentar'
import { navegar } from '@ferramentas/percursos/gestos'
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { expect, type Page } from '@playwright/test'

/*
 * A mesma tela, vista de outro modo, pode dizer menos, e nunca outra coisa. Não há lista de respostas certas a manter: a resposta é o
 * que lê quem recebe tudo, agora. Estão aqui as telas em que alguém decide do que se paga, se cobra ou se desconta.
 */

/** Do que uma tela diz, só acusa o que fala do que não há, do que falta e do que se atrasou. */
const AFIRMA =
  /(?<![\p{L}\d])(nenhuma?|ninguém|nada|sem|ainda não|não (tem|há|existe|está|apareceu)|falt(a|am|ou)|vencid[oa]s?|atrasad[oa]s?|passou há|removid[oa]|reserva técnica|a rever|0)(?![\p{L}\d])/iu
/** O que muda com os minutos, um andamento, um nome de coluna sem número, e a tela que conta a própria falha. */
const NAO_SE_COMPARA = /\bhá \d+ (min|s)|\d\d:\d\d|^\d+ de \d+$|^Vencid[oa]s$|^Não consegui ler|A leitura caiu/

const CAIU = { code: 'failed-precondition', message: 'A leitura caiu.' }

const linhasDe = async (pagina: Page): Promise<string[]> =>
  (await pagina.locator('main').innerText()).split(/[\n\t]/).map(linha => linha.trim())

async function ler(pagina: Page): Promise<string[]> {
  await assentar(pagina, 700)
  return linhasDe(pagina)
}

/** O que esta afirma mais vezes do que a outra. */
function aMais(linhas: readonly string[], inteira: readonly string[]): string[] {
  const vezes = (lista: readonly string[], linha: string) => lista.filter(outra => outra === linha).length
  return [...new Set(linhas)].filter(
    linha => AFIRMA.test(linha) && !NAO_SE_COMPARA.test(linha) && vezes(linhas, linha) > vezes(inteira, linha),
  )
}

const PRAZO_MS = 30_000

/** O que ainda difere quando as duas acabaram de ler: numa máquina ocupada, uma pode parar a meio por mais do que um instante. */
async function atePararDeDiferir(comparar: () => Promise<string[]>): Promise<string[]> {
  const fim = performance.now() + PRAZO_MS
  let difere = await comparar()
  while (difere.length && performance.now() < fim) difere = await comparar()
  return difere
}

/** O que cada tela diz a mais. */
type Ditas = Record<string, string[]>
const soOQueDifere = (ditas: Ditas): Ditas =>
  Object.fromEntries(Object.entries(ditas).filter(([, linhas]) => linhas.length))

percurso.use({ agora: '2026-11-30 10:00' })

interface Papel {
  perfil: object
  telas: string[]
}

const PAPEIS: Record<string, Papel> = {
  'o Financeiro': {
    perfil: { role: 'Financeiro' },
    telas: [
      'prefolha?mes=2026-10',
      'fechamento-folha?mes=2025-12&aba=decimo&empresa=empresa-vigilancia',
      'decimo-terceiro',
      'espelho-ponto',
      'extras-a-pagar',
      'beneficios-pedidos',
      'despesas',
      'conciliacao',
      'tesouraria',
      'faturamento-a-faturar',
      'cobrancas-agrupadas',
      'eventos-financeiro',
      'comissoes',
      'almoxarifado',
    ],
  },
  // Ficam de fora "Benefícios do mês" e "Presença em tempo real": somam e ordenam por posto, e quem vê menos postos lê, certos, outros
  // números. Também a agenda e os relatórios da escala, que contam as vagas e os turnos de cada um.
  'o RH de dois clientes': {
    perfil: { role: 'RH', permissoesModelo: 'soma', permissoes: { clientesPermitidos: ['cliente-03', 'cliente-11'] } },
    telas: [
      'funcionarios',
      'fechamento-folha?mes=2026-10',
      'decimo-terceiro',
      'ferias',
      'ocorrencias',
      'atestados',
      'presenca-em-lote',
      'extras-a-pagar',
      'beneficios-pedidos',
      'beneficios-conta-corrente',
      'contracheques',
      'regularidade-pf',
    ],
  },
}

for (const [nome, { perfil, telas }] of Object.entries(PAPEIS))
  percurso(`${nome} não lê que falta o que só não recebe`, async ({ abrir, servidor }) => {
    const quem = { email: 'outra@exemplo.com.br', senha: 'uma-senha-comprida-1' }
    const { banco, contas } = servidor.meios
    await contas.criar({ ...quem, uid: 'outra', emailVerificado: true, marcas: { orgId: 'demonstracao' } })
    await banco.gravar(`${RAIZ}/usuarios/outra`, { uid: 'outra', nome: 'Outra', ativo: true, ...perfil })
    const decimo = { empresaId: 'empresa-vigilancia', ambiente: 'producao', competencia: '2025', indApuracao: 2 }
    await banco.mesclar(`${RAIZ}/esocial_competencias/decimo`, { ...decimo, situacao: 'fechada' })
    await banco.mesclar(`${RAIZ}/esocial_config/empresa-vigilancia`, { ambiente: 'producao' })
    const paginas = await Promise.all([abrir('admin', '/app/central-ajuda'), abrir(quem, '/app/central-ajuda')])
    const ditas: Ditas = {}
    for (const tela of telas) {
      await Promise.all(paginas.map(pagina => navegar(pagina, `/app/${tela}`)))
      ditas[tela] = await atePararDeDiferir(async () => {
        const [inteira, dela] = await Promise.all(paginas.map(ler))
        return aMais(dela!, inteira!)
      })
    }
    expect(soOQueDifere(ditas)).toEqual({})
  })

/** Cada tela, com uma leitura de que tira conclusões. Um percurso para cada grupo: correm lado a lado. */
const SEM_UMA_LEITURA: Record<string, [tela: string, leitura: string][]> = {
  'da folha': [
    ['prefolha?mes=2026-10', 'escalas_zeradas'],
    ['prefolha?mes=2026-10&aba=adiantamento', 'adiantamentos_fechados_linhas'],
    ['fechamento-folha?mes=2026-10&aba=governo', 'esocial_competencias'],
    ['decimo-terceiro', 'decimos_fechados'],
    ['ferias', 'ferias'],
    ['contracheques', 'folhas_fechadas_linhas'],
    ['funcionarios?ficha=pessoa-060&aba=rescisao', 'rescisoes'],
    ['funcionarios?ficha=pessoa-060&aba=contrato', 'postos'],
  ],
  'do ponto e das ausências': [
    ['ocorrencias', 'ocorrencias'],
    ['atestados', 'ocorrencias_detalhe'],
    ['ponto-tempo-real', 'ocorrencias_do_ponto'],
    ['espelho-ponto', 'ocorrencias_do_ponto'],
    ['espelho-ponto', 'clientes'],
    ['presenca-em-lote', 'pontos_do_mes'],
    ['agenda-escala', 'turnos'],
    ['extras-a-pagar', 'extras'],
    ['valores-do-extra', 'postos'],
  ],
  'dos vales e do almoxarifado': [
    ['vt-vr', 'ocorrencias'],
    ['beneficios-pedidos', 'escalas_zeradas'],
    ['beneficios-conta-corrente', 'beneficios_pedidos'],
    ['funcionarios', 'escalas'],
    ['equipamentos', 'funcionarios_quadro'],
    ['almoxarifado?aba=epi', 'almox_posses'],
  ],
  'do que se cobra': [
    ['faturamento-painel', 'faturas_cobranca'],
    ['faturamento-a-faturar', 'faturas'],
    ['faturas', 'contratos_encerramentos'],
    ['cobrancas-agrupadas', 'cobrancas_agrupadas'],
    ['creditos-retencao', 'faturas'],
    ['notas-fiscais', 'notas_fiscais'],
    ['comissoes', 'contratos'],
  ],
  'do que se paga': [
    ['despesas', 'despesas'],
    ['despesas?aba=recorrentes', 'contas_fixas'],
    ['tesouraria', 'faturas'],
    ['conciliacao', 'extratos_importados'],
    ['conciliacao', 'conciliacoes'],
    ['eventos-financeiro?secao=diarias', 'eventos_remessas'],
    ['prestadores', 'prestadores'],
  ],
}

/** Uma vez falhada, falha também a que se peça outra vez. */
async function prenderALeitura(pagina: Page, colecao: string) {
  const presas: (() => void)[] = []
  let caiu = false
  await pagina.routeWebSocket(/\/canal/, canal => {
    const servidor = canal.connectToServer()
    canal.onMessage(mensagem => {
      const { n, consulta } = JSON.parse(String(mensagem))
      if (!consulta?.colecao.endsWith(`/${colecao}`)) return servidor.send(mensagem)
      const falhar = () => canal.send(JSON.stringify({ t: 'erro', n, erro: CAIU }))
      if (caiu) falhar()
      else presas.push(falhar)
    })
  })
  return {
    quantas: () => presas.length,
    falhar() {
      caiu = true
      for (const falhar of presas) falhar()
    },
  }
}

for (const [grupo, telas] of Object.entries(SEM_UMA_LEITURA))
  percurso(`a tela ${grupo} a que falta uma leitura, por vir ou falhada, não acusa ninguém`, async ({ abrir }) => {
    const admin = await abrir('admin', '/app/central-ajuda')
    const ditas: Ditas = {}
    for (const [tela, colecao] of telas) {
      const outra = await abrir('admin', '/manifest.webmanifest')
      const leitura = await prenderALeitura(outra, colecao)
      const lerSemEla = async () => {
        await outra.goto(`/app/${tela}`)
        await outra.locator('main').waitFor()
        await expect.poll(leitura.quantas, `leituras de ${colecao} em ${tela}`).toBeGreaterThan(0)
        await outra.waitForTimeout(1_500)
        const porVir = await linhasDe(outra)
        leitura.falhar()
        return [porVir, await ler(outra)]
      }
      await navegar(admin, `/app/${tela}`)
      const semEla = await lerSemEla()
      ditas[`${tela} sem ${colecao}`] = await atePararDeDiferir(async () => {
        const inteira = await ler(admin)
        return [...new Set(semEla.flatMap(linhas => aMais(linhas, inteira)))]
      })
      await outra.close()
    }
    expect(soOQueDifere(ditas)).toEqual({})
  })

/**
 * De um dia para o outro, e não de um mês: o mês que se está a ver fica. Ficam de fora os prazos do DP e o 13º, que dizem de que dia
 * são, e a presença em lote, que não muda os dias do que já se marcou.
 */
const DE_VESPERA = [
  'almoxarifado?aba=saidas',
  'ocorrencias',
  'funcionarios',
  'despesas',
  'extras-a-pagar',
  'whatsapp-qr',
]

percurso('a lista que ficou aberta de véspera mostra o que a de hoje mostra', async ({ abrir, servidor, irPara }) => {
  const { banco } = servidor.meios
  await irPara('2026-12-01 23:45')
  const paginas = await Promise.all(DE_VESPERA.map(tela => abrir('admin', `/app/${tela}`)))
  await Promise.all(paginas.map(ler))
  const antes = servidor.agora()
  await irPara('2026-12-02 00:10')
  // Uma saída antiga faz de nova: passa a ser desta manhã.
  const [saida] = await banco.buscar<{ id: string; numero: string }>(`${RAIZ}/almox_documentos`, {
    filtros: [['quando', '<', '2026-10-01']],
    limite: 1,
  })
  await banco.atualizar(`${RAIZ}/almox_documentos/${saida!.id}`, { quando: '2026-12-02T03:05:00.000Z' })

  const conta = (linha: string) => /^(Mostrando|Período)/.test(linha)
  const ditas = await Promise.all(
    paginas.map(async (aberta, i) => {
      await aberta.clock.fastForward(servidor.agora() - antes)
      const deHoje = await abrir('admin', `/app/${DE_VESPERA[i]}`)
      const difere = await atePararDeDiferir(async () => {
        const [ficou = [], agora = []] = await Promise.all([aberta, deHoje].map(ler))
        return [...aMais(ficou, agora), ...ficou.filter(linha => conta(linha) && !agora.includes(linha))]
      })
      return [DE_VESPERA[i], difere]
    }),
  )
  expect(soOQueDifere(Object.fromEntries(ditas))).toEqual({})
  await expect(paginas[0]!.locator('main')).toContainText(saida!.numero)
})
