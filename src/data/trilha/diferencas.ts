import { iguais, valorNoCampo } from '@nuvem/comum/consulta'
import { aplicarEscrita } from '@nuvem/comum/escrita'
import { codificar, type DadosCrus, ehMapa } from '@nuvem/comum/valores'
import { semIndefinidos } from '../gravacao/dados'
import { alvoDoRegistro } from './alvo'
import { comMinuscula, ignoradoNaComparacao, rotuloDoCampo, textoDoValor } from './campos'
import { diferencasDaEquipe } from './diferencasDaEquipe'
import type { Mudanca } from './mudanca'

const LISTAS_DE_PESSOAS: ReadonlySet<string> = new Set(['escalados', 'disponiveis'])

/** Uma entrada tem tamanho: com muito a mudar junto, o que diz para onde vai o dinheiro não é o que fica de fora. */
const PRIMEIROS: ReadonlySet<string> = new Set(['chavePix', 'banco', 'agencia', 'conta', 'saldo'])
const osPrimeirosAntes = (a: string, b: string): number => Number(PRIMEIROS.has(b)) - Number(PRIMEIROS.has(a))

const semVazio = (valor: unknown): unknown => (valor === '' ? null : (valor ?? null))
const mudou = (de: unknown, para: unknown): boolean => !iguais(semVazio(de), semVazio(para))

const cru = (dados: object | null): DadosCrus => codificar(semIndefinidos(dados ?? {})) as DadosCrus

/** O registro como fica com a mudança: as marcas do banco e os campos com pontos viram os valores que gravam. */
const comAMudanca = (antes: DadosCrus, depois: DadosCrus): DadosCrus =>
  aplicarEscrita(antes, { op: 'atualizar', caminho: '', dados: depois }, Date.now()) ?? {}

/** De milhares de linhas contam-se as primeiras, e quantas mais mudaram: a gravação espera por isto. */
const QUANTOS_SE_DETALHAM = 30
function detalhar<T>(rotulo: string, mudados: readonly T[], contar: (mudado: T) => Mudanca[]): Mudanca[] {
  const outros = mudados.length - QUANTOS_SE_DETALHAM
  const primeiros = mudados.slice(0, QUANTOS_SE_DETALHAM).flatMap(contar)
  return outros > 0
    ? [...primeiros, { campo: `${rotulo}: outras mudanças`, antes: '—', depois: `${outros}` }]
    : primeiros
}

/** Pelo id ou, sem ele ou com ele repetido, pelo lugar. */
function porIdOuLugar(itens: readonly unknown[]): Map<string, unknown> {
  const mapa = new Map<string, unknown>()
  for (const [lugar, item] of itens.entries()) {
    const id = ehMapa(item) && typeof item.id === 'string' ? item.id : ''
    mapa.set(id && !mapa.has(id) ? id : `${id}#${lugar}`, item)
  }
  return mapa
}

/** Cada item que entrou, saiu ou mudou. */
function mudancasDaLista(rotulo: string, campo: string, de: readonly unknown[], para: readonly unknown[]): Mudanca[] {
  const [eram, sao] = [porIdOuLugar(de), porIdOuLugar(para)]
  const mudados = [...new Set([...sao.keys(), ...eram.keys()])].flatMap((id, i) => {
    const [era, agora] = [eram.get(id), sao.get(id)]
    return mudou(era, agora) ? [{ era, agora, lugar: String(i + 1) }] : []
  })
  return detalhar(rotulo, mudados, ({ era, agora, lugar }) => {
    const item = agora ?? era
    const nome = ehMapa(item) ? alvoDoRegistro('', item, lugar) : lugar
    return mudancasEntre(`${rotulo} · ${nome}`, campo, era, agora, ehMapa(era) && ehMapa(agora))
  })
}

/** Uma lista comprida só de números é um rosto ou um traçado: ninguém a lê, e a trilha não se apaga. */
const soDeNumeros = (lista: readonly unknown[]): boolean => lista.every(item => typeof item === 'number')

// O PostgreSQL devolve os campos de um mapa em outra ordem.
const comOsCamposNaOrdemDe = (de: unknown, para: unknown): unknown =>
  ehMapa(de) && ehMapa(para)
    ? Object.fromEntries(Object.keys({ ...de, ...para }).flatMap(c => (Object.hasOwn(para, c) ? [[c, para[c]]] : [])))
    : para

/** "12 itens → 12 itens" não diz o que mudou: aí, conta-se o que mudou lá dentro. */
function mudancasEntre(rotulo: string, campo: string, de: unknown, para: unknown, porDentro = false): Mudanca[] {
  const [antes, depois] = [textoDoValor(campo, de), textoDoValor(campo, comOsCamposNaOrdemDe(de, para))]
  const inteira = [{ campo: rotulo, antes, depois }]
  if (antes !== depois && !porDentro) return inteira
  if (Array.isArray(de) && Array.isArray(para)) {
    const daLista = soDeNumeros(de) || soDeNumeros(para) ? [] : mudancasDaLista(rotulo, campo, de, para)
    return daLista.length ? daLista : inteira
  }
  if (!ehMapa(de) || !ehMapa(para) || '$i' in de) return inteira
  const mudados = Object.keys({ ...de, ...para }).filter(
    chave => !ignoradoNaComparacao(chave) && mudou(de[chave], para[chave]),
  )
  const daqui = detalhar(rotulo, mudados, chave =>
    mudancasEntre(`${rotulo}: ${comMinuscula(rotuloDoCampo(chave))}`, `${campo}.${chave}`, de[chave], para[chave]),
  )
  return daqui.length || porDentro ? daqui : inteira
}

/** Os campos que mudaram. Uma gravação parcial só fala dos campos que traz. */
export function diferencasDeCampos(antes: object | null, depois: object | null): Mudanca[] {
  const era = cru(antes)
  const mudanca = cru(depois)
  const ficou = depois ? comAMudanca(era, mudanca) : {}
  const campos = depois ? Object.keys(mudanca) : Object.keys(era)
  return campos
    .filter(campo => !ignoradoNaComparacao(campo))
    .sort(osPrimeirosAntes)
    .map(campo => {
      const [de, para] = [era, ficou].map(dados => valorNoCampo({ id: '', dados }, campo))
      if (!mudou(de, para)) return []
      if (LISTAS_DE_PESSOAS.has(campo)) return diferencasDaEquipe(campo, de, para, ficou.escalados ?? era.escalados)
      return mudancasEntre(rotuloDoCampo(campo), campo, de, para)
    })
    .sort((a, b) => Number(a.length > QUANTOS_SE_DETALHAM) - Number(b.length > QUANTOS_SE_DETALHAM))
    .flat()
}
