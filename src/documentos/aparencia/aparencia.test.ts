/*
 * Tests the saving of layouts and texts, the drafts kept on the device, the confirmation
 * questions, the sample papers and the write permissions. They share a single test server, opened
 * once as Admin, and what one test writes stays there for the next. Only the layouts applied in
 * memory are reset after each test. Order therefore matters: the first test that saves counts the
 * whole version history, and the last one changes who is signed in.
 */
import { apagarDocumento, documentoPorCaminho, gravarDocumento } from '@nuvem/cliente/banco'
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { afterEach, expect, test } from 'vitest'
import type { BlocoLivre } from '@/data/papel/corpo'
import { DECLARACOES } from '@/data/papel/declaracoes'
import { normalizarLayout } from '@/data/papel/desenho'
import { aplicarLayouts, LAYOUT_GERAL, layoutDoPapel } from '@/data/papel/layouts'
import { tipoDePapel } from '@/data/papel/tiposDePapel'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import type { Permissoes } from '@/sessao/tipos'
import { guardarNoAparelho } from '@/shell/aparelho/guardados'
import { chaveDaCopia, copiaGuardada, papeisQueSeguemOTema } from './copiaDeTrabalho'
import { layoutInicial, MODELOS_DE_LAYOUT } from './modelosDeLayout'
import { perguntaDoDesenhoComoTema, perguntaDoTemaGeral } from './perguntas'
import { dadosDeExemploDoPonto } from './previa/dadosDeExemploDoPonto'
import { exemploDoPapel } from './previa/papeisComExemplo'
import { exemploSeguro, papelDeExemplo } from './previa/papelDeExemplo'
import { guardarRascunhoDoLayout, lerRascunhoDoLayout } from './rascunhoDoLayout'
import { salvarLayout } from './salvarLayout'
import { comAssinatura, novoBlocoLivre } from './textos/blocosLivres'
import { salvarTextosDoPapel, textosAGravar } from './textos/salvarTextosDoPapel'
import type { CopiaDeTrabalho, LayoutGuardado, VersaoDoLayout } from './tipos'

const { servidor } = await entrarNoAmbienteDeTeste('Admin')
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
const AUTOR = { uid: 'u1', nome: 'Marta', email: null }
/**
 * A function, so that each use gets a fresh drawing and no test can alter the one another test
 * compares with.
 */
const proprio = (): CopiaDeTrabalho => ({ modo: 'proprio', layout: layoutInicial() })
/**
 * Reads the stored record straight from the server's database, so the checks do not go through the
 * code being tested. It gives null once the record is gone.
 */
const registro = (papel: string) => servidor.banco.ler<LayoutGuardado>(`${RAIZ}/layouts_documentos/${papel}`)

// Applied layouts live in module state. Without this reset, the 'sistema' set for aviso-ferias in
// the theme test would still hold in the tests after it.
afterEach(() => aplicarLayouts([]))

test('cada modelo pronto já é um desenho conferido: salvá-lo não muda nada nele', () => {
  for (const { id, criar } of MODELOS_DE_LAYOUT) {
    const desenho = criar()
    expect(desenho.modelo).toBe(id)
    // Normalising has to return an equal drawing, with no field dropped or corrected; otherwise
    // applying a model and saving it would store something different from what was shown.
    expect(normalizarLayout(desenho)).toEqual(desenho)
  }
})

test('salvar um papel grava o desenho e a versão; seguir o tema tira o registro dele', async () => {
  expect(await salvarLayout('holerite', proprio(), AUTOR)).toBeNull()
  expect(await registro('holerite')).toMatchObject({ modo: 'proprio', atualizadoPor: 'Marta' })
  // For an ordinary paper the mode 'sistema' drops the drawing, even though the copy still carries
  // one.
  await salvarLayout('holerite', { ...proprio(), modo: 'sistema' }, AUTOR)
  expect(await registro('holerite')).toMatchObject({ modo: 'sistema', layout: null })
  await salvarLayout('holerite', { ...proprio(), modo: 'geral' }, AUTOR)
  expect(await registro('holerite')).toBeNull()
  // Three saves leave three versions, including the one that removed the current record. The query
  // covers the whole collection with no filter, so a save added in an earlier test would break
  // this count. The pairs are sorted because the order of the result does not matter here.
  const versoes = await servidor.banco.buscar<VersaoDoLayout>(`${RAIZ}/layouts_documentos_historico`)
  expect(versoes.map(({ modo, layout }) => [modo, layout !== null]).sort()).toEqual([
    ['geral', false],
    ['proprio', true],
    ['sistema', false],
  ])
  // A paper in mode 'proprio' without a drawing has nothing to save, so the call is refused with a
  // message that asks to reload.
  await expect(salvarLayout('holerite', { modo: 'proprio', layout: null }, AUTOR)).rejects.toThrow('recarregue')
})

test('o tema desligado guarda o desenho, e voltar a ele não pede outro', async () => {
  // The general theme behaves unlike the paper above: switched to 'sistema', it keeps its drawing,
  // and copiaGuardada gives it back whole.
  await salvarLayout(LAYOUT_GERAL, { ...proprio(), modo: 'sistema' }, AUTOR)
  const guardado = await registro(LAYOUT_GERAL)
  expect(copiaGuardada(LAYOUT_GERAL, guardado ?? undefined)).toEqual({ ...proprio(), modo: 'sistema' })
})

test('a mesma cópia tem a mesma chave, em qualquer ordem dos campos; o desenho que não se usa não conta', () => {
  const copia = proprio()
  // Only the top-level fields are reversed. This is enough to show that the key does not depend on
  // the order in which they were written.
  const aoContrario = Object.fromEntries(Object.entries(copia.layout!).reverse()) as typeof copia.layout
  expect(chaveDaCopia('holerite', { ...copia, layout: aoContrario })).toBe(chaveDaCopia('holerite', copia))
  // In mode 'geral' the drawing is not used, so a copy that still carries one must have the same
  // key as a copy with null; a leftover drawing would otherwise look like a change.
  const comDesenho = { ...copia, modo: 'geral' } as const
  expect(chaveDaCopia('holerite', comDesenho)).toBe(chaveDaCopia('holerite', { modo: 'geral', layout: null }))
})

test('a cópia deste navegador volta como estava; a estragada vale como nenhuma', () => {
  const rascunho = { base: 'b', em: '2026-10-01T10:00:00.000Z', rascunho: proprio() }
  guardarRascunhoDoLayout('casa', 'holerite', rascunho)
  expect(lerRascunhoDoLayout('casa', 'holerite')).toEqual(rascunho)
  expect(lerRascunhoDoLayout('outra', 'holerite')).toBeNull()
  // Three ways to be broken: a missing date (JSON.stringify drops undefined), an unknown mode, and
  // valid JSON that is not an object.
  for (const ruim of [{ ...rascunho, em: undefined }, { ...rascunho, rascunho: { modo: 'outro' } }, 7]) {
    // Overwrites the good draft under the literal storage key. If the key format changed, the good
    // draft would still be read and the check for null would fail.
    guardarNoAparelho('tarvo.layout.casa.holerite', JSON.stringify(ruim))
    expect(lerRascunhoDoLayout('casa', 'holerite')).toBeNull()
  }
})

test('a pergunta do tema conta os papéis que o seguem, e diz quando há de Eventos', () => {
  // The pair covers both wordings: one paper gives the singular, and adding relatorio-noite gives
  // the plural plus the sentence about Eventos. The cast to never only satisfies the parameter
  // types.
  const [um, outro] = ['holerite', 'relatorio-noite'].map(id => tipoDePapel(id)!) as [never, never]
  expect(perguntaDoTemaGeral('proprio', [um]).mensagem).toBe('O tema geral muda o desenho de 1 papel que o segue.')
  expect(perguntaDoTemaGeral('proprio', [um, outro]).mensagem).toBe(
    'O tema geral muda o desenho de 2 papéis que o seguem — inclusive os de Eventos (termo, conferência da casa, relatório da noite).',
  )
  expect(perguntaDoDesenhoComoTema('holerite', [um]).mensagem).toBe(
    'O papel que segue o tema passa a sair com este desenho. Este papel continua com o dele.',
  )
  // Only the notice is taken off the theme, yet the receipt must leave the list too, because it
  // follows the notice and has no setting of its own here.
  aplicarLayouts([{ id: 'aviso-ferias', modo: 'sistema' }])
  const seguem = papeisQueSeguemOTema().map(({ id }) => id)
  expect(seguem).toContain('holerite')
  // O recibo de férias sai como o aviso.
  expect(seguem).not.toContain('recibo-ferias')
})

test('guarda-se só o que a empresa mudou: o texto igual ao padrão e a parte fixa escondida não contam', async () => {
  // Of all this only the title survives, with its line break turned into a space. The section
  // label equals the default, 'inventado' is not a text of this paper, and 'comunicado' is a fixed
  // part that cannot be hidden.
  const mudanca = {
    textos: { titulo: 'Aviso de\ndescanso', secaoColaborador: 'Colaborador', inventado: 'x' },
    corpo: { ocultas: ['comunicado'] },
  }
  expect(textosAGravar('aviso-ferias', undefined, mudanca)).toEqual({ textos: { titulo: 'Aviso de descanso' } })
  const guardado = { id: 'aviso-ferias', textos: { titulo: 'Outro' }, corpo: { ocultas: ['periodo'] } }
  // A part absent from the change keeps what was stored, while null clears it: here the title
  // stays and corpo goes. The next check is the reverse, with empty texts clearing the title and
  // the stored corpo kept.
  expect(textosAGravar('aviso-ferias', guardado, { corpo: null })).toEqual({ textos: { titulo: 'Outro' } })
  expect(textosAGravar('aviso-ferias', guardado, { textos: {} })).toMatchObject({
    textos: {},
    corpo: { ocultas: ['periodo'] },
  })
  await salvarTextosDoPapel('aviso-ferias', undefined, mudanca, AUTOR)
  // Clears both parts on top of a stored record that had them. The document must end without a
  // corpo field at all, not with an empty one.
  await salvarTextosDoPapel('aviso-ferias', guardado, { textos: {}, corpo: null }, AUTOR)
  const noBanco = await servidor.banco.ler<object>(`${RAIZ}/textos_documentos/aviso-ferias`)
  expect(noBanco).toMatchObject({ textos: {}, atualizadoPorNome: 'Marta' })
  expect(noBanco).not.toHaveProperty('corpo')
})

const MARCA = { empresa: 'Alfa', cor: '#0f766e' }

test('a folha de exemplo sai com o desenho em edição, e não com o que está salvo', () => {
  // The layout goes in as an argument and none is applied in memory, so the page number mark has
  // to come from the drawing being edited.
  const html = papelDeExemplo({
    relatorio: 'holerite',
    formato: 'lista',
    titulo: 'Holerite <b>',
    marca: MARCA,
    layout: layoutInicial(),
  })
  expect(html).toContain('data-el="numero"')
  expect(html).toContain('Setembro de 2026')
  expect(html).toContain('Uso interno')
  // Leaving selo out, as above, gives the sample stamp; an explicit null asks for none.
  const semSelo = papelDeExemplo({
    relatorio: 'holerite',
    formato: 'fatura',
    titulo: 'Holerite',
    marca: MARCA,
    layout: null,
    selo: null,
  })
  expect(semSelo).not.toContain('Uso interno')
})

test('todo papel com textos se vê com eles; o que falha diz por quê, sem virar código', () => {
  // Goes through the declared papers themselves, so a new one is covered as soon as it is declared
  // and fails here until it has a sample.
  for (const tipo of Object.keys(DECLARACOES)) {
    const montar = exemploDoPapel(tipo)!
    // exemploSeguro turns an exception into a page with the reason, so a broken sample would not
    // throw. Looking for the company name is what reveals it, and tipo as the message tells which
    // paper failed.
    expect(
      exemploSeguro(() => montar(MARCA)),
      tipo,
    ).toContain('Alfa')
    // Drawing a sample must not leave a layout applied for that paper.
    expect(layoutDoPapel(tipo)).toBeNull()
  }
  // The message holds a '<' on purpose: it has to reach the page as text, escaped to '&lt;', and
  // not as markup.
  const falha = exemploSeguro(() => {
    throw new Error('a < b')
  })
  expect(falha).toContain('a &lt; b')
})

test('quem assina sem cargo não fica com o de quem assinava antes, nem com o de exemplo', () => {
  const novo = novoBlocoLivre('assinatura') as Extract<BlocoLivre, { tipo: 'assinatura' }>
  const rubricaDataUrl = 'data:image/png;base64,AA=='
  // The signer has no cargo, so the field becomes empty instead of keeping the one the new block
  // came with.
  expect(comAssinatura(novo, { nome: 'Rui', rubricaDataUrl })).toMatchObject({ nome: 'Rui', cargo: '', rubricaDataUrl })
  // With no signer chosen the typed name stays, but the signature image of the previous person
  // must go.
  expect(comAssinatura({ ...novo, nome: 'Rui', rubricaDataUrl }, undefined)).toMatchObject({
    nome: 'Rui',
    rubricaDataUrl: null,
  })
})

test('o plantonista de exemplo não tem ausência; o de 5x2 tem dois dias de atestado e um plantão extra', () => {
  const { grade } = dadosDeExemploDoPonto(MARCA, '12x36')
  expect(grade.contagem.ausencia).toBe(0)
  const comercial = dadosDeExemploDoPonto(MARCA, '5x2').grade
  expect(comercial.contagem.ausencia).toBe(2)
  // 2026-10-31 is a Saturday, so the extra shift falls on a weekend and shows up as a note on that
  // day.
  expect(comercial.dias.find(({ data }) => data === '2026-10-31')?.nota).toContain(
    'Plantão extra escalado · 08:00 às 14:00',
  )
})

// Por último: troca quem está dentro.
test('quem não abre a Central, ou só consulta, não desenha nem reescreve papel, e ninguém apaga uma versão', async () => {
  await salvarLayout('extrato-conta', proprio(), AUTOR)
  // Any version will do, since the refusal to delete applies even to the Admin who saved it.
  const [versao] = await servidor.banco.buscar(`${RAIZ}/layouts_documentos_historico`)
  const doAdmin = (await entrarNoTeste(servidor, 'Admin')).banco
  await expect(
    apagarDocumento(documentoPorCaminho(doAdmin, RAIZ, 'layouts_documentos_historico', versao!.id)),
  ).rejects.toThrow()
  const { banco } = await entrarNoTeste(servidor, 'RH')
  // Sets the permissions of the RH user through the server, then writes as that user. The update
  // has to come first, because the write is judged by the permissions stored at that moment.
  const gravarComo = async (permissoes: Permissoes, colecao: string) => {
    await servidor.banco.atualizar(`${RAIZ}/usuarios/${servidor.uids.RH}`, { permissoes })
    await gravarDocumento(documentoPorCaminho(banco, RAIZ, colecao, 'extrato-conta'), { modo: 'sistema' })
  }
  const modulos = ['central-layout']
  // Both collections go through the same three cases: no module, the module with editing turned
  // off, and the module alone. The last write must succeed, which shows that the first two were
  // refused for their permissions and not for the content of the document.
  for (const colecao of ['layouts_documentos', 'textos_documentos']) {
    await expect(gravarComo({}, colecao)).rejects.toThrow()
    await expect(gravarComo({ modulos, acoes: { editar: false } }, colecao)).rejects.toThrow()
    await gravarComo({ modulos }, colecao)
  }
})
