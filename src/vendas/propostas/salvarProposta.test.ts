/*
 * Exercises drafts, client creation, pricing parameters, the reading of the AI answer and dictated
 * notes, with the storage cases running against one test server entered as 'Financeiro'. Those
 * cases write documents straight to the server, call the same functions the screens would, and
 * read the documents back. A colleague's simultaneous change is imitated by writing to the server,
 * or saving twice, after the form was opened. Lead links are polled, because saving a draft
 * doesn't wait for them.
 */
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { beforeEach, expect, test } from 'vitest'
import type { Oportunidade } from '@/cadastro/clientes/lead/tipos'
import type { Cliente } from '@/cadastro/tipos'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { CAMADA_VAZIA } from './camadas'
import { novaProposta } from './novaProposta'
import { lerRascunhoDaIa } from './rascunhoDaIa'
import { abrirParametros, salvarParametrosComerciais, seguirALei } from './salvarParametros'
import { abrirProposta, criarClienteDaProposta, type FormularioDaProposta, salvarRascunho } from './salvarProposta'
import { juntarDitado, recadoDoDitado } from './tela/useDitado'
import type { Proposta } from './tipos'

const { servidor } = await entrarNoAmbienteDeTeste('Financeiro')
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
/**
 * The final ! only quiets the type checker: a path with no document would still come back empty at
 * run time.
 */
const ler = async <T>(caminho: string) => (await servidor.banco.ler<T>(`${RAIZ}/${caminho}`))!
const clientes = [{ id: 'c', nome: 'Solar' }]

beforeEach(async () => {
  await servidor.banco.gravar(`${RAIZ}/oportunidades/l`, { nome: 'Solar', etapa: 'Visita' })
})

/**
 * The opened form and the edited one differ exactly by mudanca, so each test states just what the
 * user typed. With guardada null the form starts from novaProposta and a new document is added.
 */
const salvar = (guardada: Proposta | null, mudanca: Partial<FormularioDaProposta>, abaixo = CAMADA_VAZIA) => {
  const aoAbrir = abrirProposta(guardada ?? novaProposta())
  return salvarRascunho({ guardada, aoAbrir, form: { ...aoAbrir, ...mudanca }, clientes, abaixo })
}

test('o rascunho guarda só os textos que mudaram, e o lead fica ligado a ele', async () => {
  // The layer below already says 'IPCA', so the same text in the form must not be stored; '12
  // meses' has no equal below and stays.
  const abaixo = { textos: { 'cond.reajuste': 'IPCA' }, ocultos: null }
  const textos = { 'cond.reajuste': 'IPCA', 'cond.vigencia': '12 meses' }
  const id = await salvar(null, { clienteId: 'c', oportunidadeId: 'l', textos }, abaixo)
  const guardada = await ler<Proposta>(`propostas/${id}`)
  expect(guardada).toMatchObject({ status: 'Rascunho', clienteNome: 'Solar', textos: { 'cond.vigencia': '12 meses' } })
  // The array makes 'cond.reajuste' one key; as a plain string the dot would be read as a path,
  // cond and then reajuste, and the check would pass without proving anything.
  expect(guardada.textos).not.toHaveProperty(['cond.reajuste'])
  await expect.poll(async () => (await ler<Oportunidade>('oportunidades/l')).propostaId).toBe(id)
})

test('quem corrige o lead da proposta solta o que se tinha escolhido por engano', async () => {
  await servidor.banco.gravar(`${RAIZ}/oportunidades/solar`, { nome: 'Solar', etapa: 'Lead' })
  await servidor.banco.gravar(`${RAIZ}/oportunidades/outro`, { nome: 'Ipê', etapa: 'Lead' })
  const propostaDe = async (lead: string) => (await ler<Oportunidade>(`oportunidades/${lead}`)).propostaId
  const id = await salvar(null, { clienteId: 'c', oportunidadeId: 'solar' })
  await expect.poll(() => propostaDe('solar')).toBe(id)
  // The id is put back by hand, since the save needs guardada.id to know which document to edit.
  await salvar({ ...(await ler<Proposta>(`propostas/${id}`)), id }, { oportunidadeId: 'outro' })
  await expect.poll(() => propostaDe('outro')).toBe(id)
  // No other proposal points to this lead, so its propostaId is erased rather than replaced.
  await expect.poll(() => propostaDe('solar')).toBeUndefined()
  // O lead que já tem outra proposta fica com ela.
  await servidor.banco.atualizar(`${RAIZ}/oportunidades/outro`, { propostaId: 'mais-nova' })
  // The lead 'outro' now holds 'mais-nova', not this id, so letting go of it stops before writing.
  await salvar({ ...(await ler<Proposta>(`propostas/${id}`)), id }, { oportunidadeId: 'solar' })
  await expect.poll(() => propostaDe('solar')).toBe(id)
  expect(await propostaDe('outro')).toBe('mais-nova')
  // O que já tinha uma antes volta a ela.
  const daIpe = await salvar(null, { clienteId: 'c', oportunidadeId: 'outro' })
  await expect.poll(() => propostaDe('outro')).toBe(daIpe)
  await salvar({ ...(await ler<Proposta>(`propostas/${id}`)), id }, { oportunidadeId: 'outro' })
  await expect.poll(() => propostaDe('outro')).toBe(id)
  // Here 'outro' does hold this id. The proposals whose oportunidadeId is 'outro' are looked up,
  // this one is left out, and the most recently updated of the rest, daIpe, takes its place.
  await salvar({ ...(await ler<Proposta>(`propostas/${id}`)), id }, { oportunidadeId: 'solar' })
  await expect.poll(() => propostaDe('outro')).toBe(daIpe)
})

test('salvar uma proposta enviada não muda o que o cliente recebeu, nem desfaz o que um colega mudou', async () => {
  const enviada = {
    ...novaProposta(),
    status: 'Enviada',
    clienteId: 'c',
    numero: '2026/0001',
    inicioVigencia: '2027-01',
    convencao: { id: 'cct', nome: 'Vigilantes', sindicato: 'S' },
  }
  await servidor.banco.gravar(`${RAIZ}/propostas/p`, { ...enviada, papelEnviado: { em: 'ontem' } })
  const aberta = { ...(await ler<Proposta>('propostas/p')), id: 'p' }
  // The colleague writes after aberta was read. Both the opened form and the edited one still hold
  // the old local, so the save sees no change there and 'Centro' stays.
  await servidor.banco.atualizar(`${RAIZ}/propostas/p`, { local: 'Centro' })
  const escrita = { ...aberta.convencao, nome: 'Outra', id: undefined }
  // An empty inicioVigencia is not a month, so it becomes undefined on the way to the save and the
  // stored '2027-01' goes away.
  await salvar(aberta, { abertura: 'Oi', inicioVigencia: '', convencao: escrita })
  const ficou = await ler<Proposta>('propostas/p')
  expect(ficou).toMatchObject({ status: 'Enviada', abertura: 'Oi', local: 'Centro', papelEnviado: { em: 'ontem' } })
  expect(ficou).not.toHaveProperty('inicioVigencia')
  // The typed-over convention must lose the 'cct' id it was opened with, and not merely change its
  // name.
  expect(ficou.convencao).toEqual({ nome: 'Outra', sindicato: 'S' })
})

test('o cliente nasce com o que o lead diz; o que já existe é escolhido', async () => {
  const lead = { id: 'l', nome: 'Ipê', etapa: 'Visita', cnpj: '11222333000181', telefone: ' 21 99999-0000 ' } as const
  const novo = (await criarClienteDaProposta(' Ipê ', lead, []))!
  expect(await ler<Cliente>(`clientes/${novo.id}`)).toMatchObject({ cnpj: '11.222.333/0001-81', tipoPessoa: 'PJ' })
  // A lista desta tela ainda não tem o que acabou de nascer: quem o diz é o servidor.
  expect(await criarClienteDaProposta('Ipê Amarelo', lead, [])).toMatchObject({ id: novo.id, nome: 'Ipê' })
  // A blank name returns null before any lookup or write.
  expect(await criarClienteDaProposta(' ', null, [])).toBeNull()
})

test('os parâmetros gravam só o que mudou', async () => {
  // fechadoAte sits beside comercial, to show that the save leaves the rest of the document alone.
  await servidor.banco.gravar(`${RAIZ}/config/dp`, { comercial: { tributoPct: 10, reflexoDsrPct: 9 }, fechadoAte: 'x' })
  const guardados = (await ler<{ comercial: object }>('config/dp')).comercial
  const aoAbrir = abrirParametros(guardados)
  const gravar = (mudanca: object, carregado = true) =>
    salvarParametrosComerciais({ guardados, carregado, aoAbrir, form: { ...aoAbrir, ...mudanca } })
  // The loading check comes before the comparison, so it rejects even when nothing changed.
  await expect(gravar({}, false)).rejects.toThrow('ainda estão carregando')
  expect(await gravar({})).toContain('Nada mudou')
  expect(await gravar({ tributoPct: 12, ...seguirALei(aoAbrir, 'irpjCsllPresumidoPct', true) })).toContain('salvos')
  expect(await ler('config/dp')).toMatchObject({
    fechadoAte: 'x',
    comercial: { tributoPct: 12, reflexoDsrPct: 9, seguirLei: { irpjCsllPresumidoPct: true } },
  })
  // Three keys: tributoPct, reflexoDsrPct and seguirLei. The defaults filled in on opening are not
  // written, nor is the field that now follows the law.
  expect(Object.keys((await ler<{ comercial: object }>('config/dp')).comercial)).toHaveLength(3)
})

test('o valor escrito deixa de seguir a lei, também quando é o que estava guardado', async () => {
  const guardados = { irpjCsllPresumidoPct: 9, seguirLei: { irpjCsllPresumidoPct: true } }
  await servidor.banco.gravar(`${RAIZ}/config/dp`, { comercial: guardados })
  const aoAbrir = abrirParametros(guardados)
  // The typed 9 equals the opened 9, so only seguirLei tells the two forms apart.
  const form = { ...aoAbrir, irpjCsllPresumidoPct: 9, ...seguirALei(aoAbrir, 'irpjCsllPresumidoPct', false) }
  await salvarParametrosComerciais({ guardados, carregado: true, aoAbrir, form })
  const escrito = (await ler<{ comercial: object }>('config/dp')).comercial
  expect(escrito).toEqual({ irpjCsllPresumidoPct: 9, seguirLei: {} })
  // The order of the spreads matters: seguirALei comes last, and its undefined covers the 12. The
  // document must end with the flag back and the 9 it had, with no trace of 12.
  const escritoEDevolvido = { ...aoAbrir, irpjCsllPresumidoPct: 12, ...seguirALei(form, 'irpjCsllPresumidoPct', true) }
  await salvarParametrosComerciais({ guardados: escrito, carregado: true, aoAbrir: form, form: escritoEDevolvido })
  expect((await ler<{ comercial: object }>('config/dp')).comercial).toEqual(guardados)
})

test('dois mudam a lista de insumos ao mesmo tempo, e ficam as duas mudanças', async () => {
  const guardados = {
    insumos: [
      { nome: 'Uniforme', mensalCentavos: 77_00 },
      { nome: 'EPI', mensalCentavos: 35_00 },
    ],
  }
  await servidor.banco.gravar(`${RAIZ}/config/dp`, { comercial: guardados })
  const aoAbrir = abrirParametros(guardados as never)
  // Both saves start from the same opened list: the second form still has 'Uniforme' at 77_00, yet
  // the 80_00 written by the first must survive it.
  for (const [qual, mensalCentavos] of [80_00, 36_00].entries()) {
    const insumos = aoAbrir.insumos.map((insumo, i) => (i === qual ? { ...insumo, mensalCentavos } : insumo))
    await salvarParametrosComerciais({
      guardados: guardados as never,
      carregado: true,
      aoAbrir,
      form: { ...aoAbrir, insumos },
    })
  }
  expect((await ler<{ comercial: object }>('config/dp')).comercial).toMatchObject({
    insumos: [{ mensalCentavos: 80_00 }, { mensalCentavos: 36_00 }],
  })
})

test('da resposta da IA só passa o que se pediu, na forma de cada texto', () => {
  const oferecidos = { blocos: ['escopo.inclui'], modelosTexto: [{ id: 'm', nome: 'M' }], modelosApresentacao: [] }
  // The answer mixes prose with JSON and holds things nobody offered: 'cond.reajuste' is not in
  // blocos and 'z' is no known model. The empty list item must go as well.
  const resposta =
    'Aqui está: {"abertura":" Oi ","textos":{"escopo.inclui":["A",""],"cond.reajuste":"x"},"modeloTextoId":"m","modeloApresentacaoId":"z"}'
  expect(lerRascunhoDaIa(resposta, oferecidos)).toEqual({
    abertura: 'Oi',
    textos: { 'escopo.inclui': ['A'] },
    modeloTextoId: 'm',
  })
  // An answer without JSON and one with an empty object both give null, not an empty draft.
  expect([lerRascunhoDaIa('não sei', oferecidos), lerRascunhoDaIa('{}', oferecidos)]).toEqual([null, null])
})

test('o que se dita se junta às notas com um espaço só', () => {
  // Empty notes get no leading space, and notes already ending in a space don't get a second one.
  expect(['', 'Fim.', 'Fim. '].map(notas => juntarDitado(notas, ' oi '))).toEqual(['oi', 'Fim. oi', 'Fim. oi'])
  expect(['no-speech', 'network'].map(recadoDoDitado)).toEqual([
    '',
    'O ditado parou (network). Pode digitar, ou tentar de novo.',
  ])
})
