/*
 * Works out what publishing or undoing a lot would do, without writing. planejar gathers the
 * sequence mark, the company's current values and the lot's items, turns the items into new values
 * and builds the lists of before and after. Problems found on the way are collected as sentences
 * in impedimentos, so a preview can show them together.
 */
import { vigenteNoDia } from '@/data/base/linhas'
import { type Mes, ultimoDiaDoMes } from '@/data/calendario/dias'
import { agoraEmISO } from '@/data/calendario/fuso'
import { mesBr } from '@/data/calendario/textos'
import { CHAVE_DO_REGIME } from '@/data/contador/mapeamentos'
import type { MarcaDaCentral } from '@/data/contador/marcaDaCentral'
import { type Leitor, marcaDoAmbiente } from '@/data/contador/servidor/publicados'
import type { ValorDoContador } from '@/data/contador/valorDoContador'
import { ehHerdado, encadear, identidadeDoValor, semOLote } from '@/data/contador/vigencia'
import { CONFIG_DA_CENTRAL, CONFIG_GERAL, type ConfigDaCentral } from '../../tipos'
import { ENTRADAS_DIRETAS } from '../../trava/camposDoRegistro'
import { valoresDaEmpresa } from '../../trava/servidor/registrosDaCentral'
import { chaveSegueALei } from '../chaves'
import type { TrocaDeValores } from '../impacto'
import { valorDoItem } from '../lote'
import { FECHAMENTOS, type ItemDoLote, type LoteDoContador } from '../tipos'
import { abrirConferencia, caminhoDoLote, itensDoLote, linhasDeBaseDaEmpresa } from './lotes'

/** O que a publicação de um lote faz, antes de gravar: a prévia mostra este mesmo plano. */
export interface PlanoDoLote extends TrocaDeValores {
  lote: LoteDoContador
  /**
   * As read before the publication: the values in novos already carry marca.sequencia + 1.
   */
  marca: MarcaDaCentral
  impedimentos: string[]
  esperaOAdministrador: boolean
  rotulo: (chave: string) => string
}

/**
 * The three tests together catch any overlap. A value from the 10th to the 20th isn't in force on
 * the first or last day, but its start falls in the month; one that began earlier and ends on the
 * 15th is caught by day 1.
 */
const valeNoMes = (valor: ValorDoContador, mes: Mes): boolean =>
  valor.vigencia.inicio.startsWith(mes) || [`${mes}-01`, ultimoDiaDoMes(mes)].some(dia => vigenteNoDia(valor, dia))

async function mesesFechadosTocados(leitor: Leitor, orgId: string, empresaId: string, valores: ValorDoContador[]) {
  const fechados = await leitor.buscar<{ competencia: Mes }>(`orgs/${orgId}/${FECHAMENTOS}`, {
    filtros: [['empresaId', '==', empresaId]],
  })
  const meses = fechados.map(({ competencia }) => competencia).sort()
  // Months are yyyy-mm text, so sorting puts them in date order and findLast gives the latest
  // closed one; a single month is enough to block.
  const ultimo = meses.findLast(mes => valores.some(valor => valeNoMes(valor, mes)))
  return ultimo ? [`O mês ${mesBr(ultimo)} está fechado: não se publica nem se desfaz o que vale nele.`] : []
}

/** A linha de base espera dias pelo administrador: o que um contador decidiu entretanto não dá lugar ao que se leu antes. */
function semOQueSeDecidiuDepois(itens: readonly ItemDoLote[], valores: readonly ValorDoContador[]): ItemDoLote[] {
  const decididos = valores.filter(valor => valor.situacao === 'publicado' && !ehHerdado(valor))
  return itens.filter(item => {
    const daEmpresa = { chave: item.chave, escopo: { tipo: 'cnpj', id: item.empresaId } } as const
    // An item without justification gives way to a later decision for its own place or for the
    // whole company; one with justification, only to a decision for its own place.
    const lugares = (item.justificativa ? [item] : [item, daEmpresa]).map(identidadeDoValor)
    // ISO times compare as text. Imported at 10:00 and decided at 10:05, the item is dropped;
    // saved again at 10:10, it stays. A missing publicadoEm counts as earliest.
    return !decididos.some(um => (um.publicadoEm ?? '') >= item.atualizadoEm && lugares.includes(identidadeDoValor(um)))
  })
}

export async function planejar(leitor: Leitor, orgId: string, lote: LoteDoContador): Promise<PlanoDoLote> {
  const { empresaId, desfazLoteId } = lote
  const [marca, config, antes, doLote, { rotulo, problema }] = await Promise.all([
    marcaDoAmbiente(leitor, orgId),
    leitor.ler<ConfigDaCentral>(`orgs/${orgId}/${CONFIG_DA_CENTRAL}/${CONFIG_GERAL}`),
    valoresDaEmpresa(leitor, orgId, empresaId),
    desfazLoteId ? [] : leitor.buscar<ItemDoLote>(itensDoLote(orgId, lote.id)),
    abrirConferencia(leitor, orgId),
  ])
  const itens = lote.origem === 'linha_de_base' ? semOQueSeDecidiuDepois(doLote, antes) : doLote
  const impedimentos = marca.acesso ? [] : ['A Central está desligada.']
  const novos = itens.map(item => valorDoItem(item, lote, marca.sequencia + 1, agoraEmISO()))
  const desfeitos = antes.filter(({ loteId }) => loteId === desfazLoteId)

  if (desfazLoteId) {
    const original = await leitor.ler<LoteDoContador>(caminhoDoLote(orgId, desfazLoteId))
    if (original?.situacao !== 'publicado') impedimentos.push('Só se desfaz um lote publicado.')
  } else if (!itens.length) impedimentos.push('O lote está vazio.')
  for (const item of itens) {
    // null is an answer for keys that can follow the law; for the others it means the value is
    // still missing.
    const vazio = item.valor === null && !chaveSegueALei(item.chave)
    const frase = vazio ? 'Preencha o valor.' : await problema(item)
    if (frase) impedimentos.push(`${rotulo(item.chave)}: ${frase}`)
  }
  if (lote.origem === 'manual' && itens.some(item => ENTRADAS_DIRETAS.some(({ chave }) => chave === item.chave))) {
    const linhasDeBase = await linhasDeBaseDaEmpresa(leitor, orgId, empresaId)
    if (!linhasDeBase.some(({ situacao }) => situacao === 'publicado'))
      impedimentos.push('Publique antes a linha de base desta empresa.')
  }
  impedimentos.push(...(await mesesFechadosTocados(leitor, orgId, empresaId, [...novos, ...desfeitos])))

  // An undo takes its lot's values out of the chain; a publication is chained with the existing
  // ones. The administrator is needed under dual approval, for lots that aren't manual and for a
  // change of regime.
  return {
    lote,
    marca,
    antes,
    novos,
    desfeitos,
    impedimentos,
    rotulo,
    depois: desfazLoteId ? semOLote(antes, desfazLoteId) : encadear([...antes, ...novos]),
    esperaOAdministrador:
      config?.duplaAprovacao === true ||
      lote.origem !== 'manual' ||
      itens.some(({ chave }) => chave === CHAVE_DO_REGIME),
  }
}
