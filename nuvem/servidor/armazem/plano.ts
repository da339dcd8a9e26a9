import { segmentosValidos } from '../../comum/caminhos'
import { CAMPO_ID, type ConsultaCrua, type Filtro, tipoDoValor } from '../../comum/consulta'
import { campoDosItens, chaveDoValor, limiteDaFaixa, prefixoDoTipo, TOPO, textoOrdenavel } from './chaves'

export interface Indice {
  numero: number
  campos: readonly string[]
}

/** As chaves de `de` (inclusive) até `ate` (exclusive); na coleção sem índice, a chave é o próprio id. */
export interface Faixa {
  de: string
  ate: string
}

/** Uma posição entre as linhas de um índice. */
export interface Posicao {
  chave: string
  id: string
}

/** Onde procurar, e o que ainda falta decidir com os documentos na mão. */
export interface Plano {
  /** Nulo: a própria coleção, na ordem dos ids. */
  indice: number | null
  faixas: Faixa[]
  /** Quando a consulta pede ids certos, só eles são lidos. */
  ids?: string[]
  /** Os filtros que as faixas não garantem por si. */
  restantes: Filtro[]
  /** As linhas saem na ordem da consulta (de trás para a frente, se `inversa`): basta parar no limite. */
  emOrdem: boolean
  /** São várias faixas, cada uma na ordem da consulta: de cada uma bastam os primeiros. */
  emOrdemPorFaixa?: boolean
  inversa: boolean
  /** Um documento pode aparecer em mais de uma faixa. */
  repete: boolean
  /** Onde continuar uma consulta em páginas. */
  partida?: Posicao
}

const MAXIMO_DE_FAIXAS = 1_000

interface OrdemUtil {
  campos: string[]
  inversa: boolean
  /** Todos os campos e o id na mesma direção: só assim um índice lido de ponta a ponta dá a ordem. */
  umaDirecao: boolean
  fixos: Set<string>
}

/** A ordem sem os campos que os filtros já fixam num valor e sem o que vem depois do id, que não desempata nada. */
function ordemUtil({ filtros, ordem }: ConsultaCrua): OrdemUtil {
  const doId = ordem.findIndex(([campo]) => campo === CAMPO_ID)
  const direcaoDoId = (doId < 0 ? ordem.at(-1) : ordem[doId])?.[1] ?? 'asc'
  const fixos = new Set(filtros.filter(([, operador]) => operador === '==').map(([campo]) => campo))
  const uteis = (doId < 0 ? ordem : ordem.slice(0, doId)).filter(([campo]) => !fixos.has(campo))
  return {
    campos: uteis.map(([campo]) => campo),
    inversa: direcaoDoId === 'desc',
    umaDirecao: uteis.every(([, direcao]) => direcao === direcaoDoId),
    fixos,
  }
}

/** O filtro que prende um campo do índice a valores dados, e quais são eles. */
function valoresPresos(filtros: Filtro[], campo: string): { filtro: Filtro; valores: unknown[] } | null {
  const lista = campoDosItens(campo)
  const [um, varios] = lista === null ? (['==', 'in'] as const) : (['array-contains', 'array-contains-any'] as const)
  const doCampo = filtros.filter(f => f[0] === (lista ?? campo))
  const exato = doCampo.find(f => f[1] === um)
  if (exato) return { filtro: exato, valores: [exato[2]] }
  const filtro = doCampo.find(f => f[1] === varios)
  return filtro ? { filtro, valores: filtro[2] as unknown[] } : null
}

/** A faixa de um campo entre os seus filtros de maior e de menor, depois do que os campos anteriores já fixaram. */
function faixaEntre(prefixo: string, baixo?: Filtro, alto?: Filtro): Faixa & { certa: boolean } {
  const doTipo = baixo || alto ? prefixo + prefixoDoTipo((baixo ?? alto)?.[2]) : prefixo
  const de = baixo
    ? limiteDaFaixa(prefixo + chaveDoValor(baixo[2]), 'de', baixo[1] === '>')
    : limiteDaFaixa(doTipo, 'de', false)
  const ate = alto
    ? limiteDaFaixa(prefixo + chaveDoValor(alto[2]), 'ate', alto[1] === '<=')
    : limiteDaFaixa(doTipo, 'ate', true)
  return { de: de.chave, ate: ate.chave, certa: de.certo && ate.certo }
}

/** Tudo o que começa pelo prefixo, menos um valor: o que vem antes dele e o que vem depois. */
function faixasEmVolta(prefixo: string, valor: unknown): ReturnType<typeof faixaEntre>[] {
  const inteira = faixaEntre(prefixo)
  const chave = prefixo + chaveDoValor(valor)
  const antes = limiteDaFaixa(chave, 'ate', false)
  const depois = limiteDaFaixa(chave, 'de', true)
  // Uma chave cortada não diz onde o valor acaba: as duas faixas se cruzariam.
  return antes.certo
    ? [
        { ...inteira, ate: antes.chave },
        { ...inteira, de: depois.chave },
      ]
    : [inteira]
}

/** Onde a página anterior parou, se os valores que ela traz são mesmo uma posição deste índice. */
function partidaNoIndice({ ordem, depoisDe }: ConsultaCrua, prefixo: string, livres: string[]): Posicao | undefined {
  if (!depoisDe || ordem.length !== livres.length || ordem.some(([campo], i) => campo !== livres[i])) return undefined
  const { chave, certo } = limiteDaFaixa(prefixo + depoisDe.valores.map(chaveDoValor).join(''), 'de', false)
  return certo ? { chave, id: textoOrdenavel(depoisDe.id) } : undefined
}

interface Candidato {
  plano: Plano
  pontos: number
}

/** Quanto menos o banco lê, mais pontos: cada valor preso vale mais do que uma faixa, e parar no limite, entre os dois. */
function pontuar(plano: Plano, presos: number, temFaixa: boolean, limite: number | undefined): Candidato {
  const paraNoLimite = (plano.emOrdem || plano.emOrdemPorFaixa) && limite
  const daOrdem = paraNoLimite ? 6 : plano.emOrdem && !plano.restantes.length ? 1 : 0
  return { plano, pontos: presos * 10 + (temFaixa ? 5 : 0) + daOrdem }
}

function peloIndice(consulta: ConsultaCrua, { numero, campos }: Indice, ordem: OrdemUtil): Candidato | null {
  const { filtros } = consulta
  const cobertos = new Set<Filtro>()
  let prefixos = ['']
  let presos = 0
  let repete = false
  for (const campo of campos) {
    const preso = valoresPresos(filtros, campo)
    const chaves = [...new Set(preso?.valores.map(chaveDoValor))]
    if (!preso || prefixos.length * chaves.length > MAXIMO_DE_FAIXAS) break
    prefixos = prefixos.flatMap(p => chaves.map(c => p + c))
    cobertos.add(preso.filtro)
    repete ||= campoDosItens(campo) !== null && chaves.length > 1
    presos++
  }
  const livres = campos.slice(presos)
  // Quem tem a lista vazia não está num índice de itens: ele só serve quando o filtro é sobre os itens.
  if (livres.some(campo => campoDosItens(campo) !== null)) return null

  const comparado = (...operadores: string[]) => filtros.find(f => f[0] === livres[0] && operadores.includes(f[1]))
  const baixo = comparado('>', '>=')
  const alto = comparado('<', '<=')
  const tiposDiferentes = baixo && alto && tipoDoValor(baixo[2]) !== tipoDoValor(alto[2])
  for (const f of [baixo, alto]) if (f) cobertos.add(f)

  const semFixos = livres.filter(campo => !ordem.fixos.has(campo))
  const naOrdem =
    ordem.umaDirecao &&
    semFixos.length === ordem.campos.length &&
    semFixos.every((campo, i) => campo === ordem.campos[i])
  // Na ordem da consulta, vale mais parar no limite do que saltar um valor.
  const saltado = presos > 0 && !naOrdem && !baixo && !alto && comparado('!=')
  const faixas = tiposDiferentes
    ? []
    : prefixos.flatMap(p => (saltado ? faixasEmVolta(p, saltado[2]) : faixaEntre(p, baixo, alto)))
  const certas = faixas.every(f => f.certa)
  const emOrdem = naOrdem && faixas.length < 2
  const plano: Plano = {
    indice: numero,
    faixas,
    restantes: certas ? filtros.filter(f => !cobertos.has(f)) : filtros,
    emOrdem,
    emOrdemPorFaixa: naOrdem && !emOrdem,
    inversa: ordem.inversa,
    // De um texto comprido só se guarda o começo: as faixas de dois que começam igual cruzam-se.
    repete: repete || (!certas && faixas.length > 1),
    partida: emOrdem ? partidaNoIndice(consulta, prefixos[0] ?? '', livres) : undefined,
  }
  const { pontos } = pontuar(plano, presos, Boolean(baixo ?? alto), consulta.limite)
  return { plano, pontos: pontos + (saltado ? 2 : 0) }
}

function pelaColecao(consulta: ConsultaCrua, ordem: OrdemUtil): Candidato {
  const { filtros, depoisDe } = consulta
  const emOrdem = ordem.campos.length === 0
  const continuaNoId = consulta.ordem.every(([campo], i) => campo === CAMPO_ID && depoisDe?.valores[i] === depoisDe?.id)
  const plano: Plano = {
    indice: null,
    faixas: [{ de: '', ate: TOPO }],
    restantes: filtros,
    emOrdem,
    inversa: ordem.inversa,
    repete: false,
    partida: depoisDe && continuaNoId ? { chave: textoOrdenavel(depoisDe.id), id: '' } : undefined,
  }
  return pontuar(plano, 0, false, consulta.limite)
}

/** Os ids que a consulta pede pelo nome, se pede. */
function idsPedidos(filtros: Filtro[]): { filtro: Filtro; ids: string[] } | null {
  const preso = valoresPresos(filtros, CAMPO_ID)
  if (!preso) return null
  // O PostgreSQL recusa certos textos; um id que não se pode gravar também não está lá.
  const textos = preso.valores.filter(v => typeof v === 'string' && segmentosValidos(v)) as string[]
  return { filtro: preso.filtro, ids: [...new Set(textos)].sort() }
}

export function planejar(consulta: ConsultaCrua, indices: readonly Indice[]): Plano {
  const pedidos = idsPedidos(consulta.filtros)
  if (pedidos)
    return {
      indice: null,
      faixas: [],
      ids: pedidos.ids.map(textoOrdenavel),
      restantes: consulta.filtros.filter(f => f !== pedidos.filtro),
      emOrdem: false,
      inversa: false,
      repete: false,
    }
  const ordem = ordemUtil(consulta)
  const candidatos = [pelaColecao(consulta, ordem), ...indices.map(i => peloIndice(consulta, i, ordem))]
  return candidatos.filter(c => c !== null).reduce((melhor, c) => (c.pontos > melhor.pontos ? c : melhor)).plano
}

/** O plano de uma contagem que não precisa de abrir documento nenhum; nulo quando precisa. */
export function planoDaContagem(consulta: ConsultaCrua, indices: readonly Indice[]): Plano | null {
  const plano = planejar({ ...consulta, ordem: [], limite: undefined }, indices)
  return consulta.depoisDe || plano.ids || plano.repete || plano.restantes.length ? null : plano
}
