import { valorNoCampo } from '@nuvem/comum/consulta'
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

// O PostgreSQL devolve os campos de um mapa em outra ordem: o texto só se compara com eles em ordem.
const emOrdem = (_: string, valor: unknown): unknown =>
  ehMapa(valor) ? Object.fromEntries(Object.entries(valor).sort(([a], [b]) => (a < b ? -1 : 1))) : valor
const emTexto = (valor: unknown): string => (valor === '' ? 'null' : JSON.stringify(valor ?? null, emOrdem))

const cru = (dados: object | null): DadosCrus => codificar(semIndefinidos(dados ?? {})) as DadosCrus

/** O registro como fica com a mudança: as marcas do banco e os campos com pontos viram os valores que gravam. */
const comAMudanca = (antes: DadosCrus, depois: DadosCrus): DadosCrus =>
  aplicarEscrita(antes, { op: 'atualizar', caminho: '', dados: depois }, Date.now()) ?? {}

const idDoItem = (item: unknown, lugar: number): string =>
  ehMapa(item) && typeof item.id === 'string' ? item.id : String(lugar)

/** Cada item que entrou, saiu ou mudou, pelo id ou, sem ele, pelo lugar. */
function mudancasDaLista(rotulo: string, campo: string, de: readonly unknown[], para: readonly unknown[]): Mudanca[] {
  const eram = new Map(de.map((item, i) => [idDoItem(item, i), item]))
  const sao = new Map(para.map((item, i) => [idDoItem(item, i), item]))
  return [...new Set([...sao.keys(), ...eram.keys()])].flatMap((id, i) => {
    const [era, agora] = [eram.get(id), sao.get(id)]
    if (emTexto(era) === emTexto(agora)) return []
    const item = agora ?? era
    const nome = ehMapa(item) ? alvoDoRegistro('', item, String(i + 1)) : String(i + 1)
    return mudancasEntre(`${rotulo} · ${nome}`, campo, era, agora, ehMapa(era) && ehMapa(agora))
  })
}

/** "12 itens → 12 itens" não diz o que mudou: aí, conta-se o que mudou lá dentro. */
function mudancasEntre(rotulo: string, campo: string, de: unknown, para: unknown, porDentro = false): Mudanca[] {
  const [antes, depois] = [textoDoValor(campo, de), textoDoValor(campo, para)]
  const inteira = [{ campo: rotulo, antes, depois }]
  if (antes !== depois && !porDentro) return inteira
  if (Array.isArray(de) && Array.isArray(para)) {
    const daLista = mudancasDaLista(rotulo, campo, de, para)
    return daLista.length ? daLista : inteira
  }
  if (!ehMapa(de) || !ehMapa(para) || '$i' in de) return inteira
  const daqui = Object.keys({ ...de, ...para }).flatMap(chave =>
    ignoradoNaComparacao(chave) || emTexto(de[chave]) === emTexto(para[chave])
      ? []
      : mudancasEntre(`${rotulo}: ${comMinuscula(rotuloDoCampo(chave))}`, `${campo}.${chave}`, de[chave], para[chave]),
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
    .flatMap(campo => {
      const [de, para] = [era, ficou].map(dados => valorNoCampo({ id: '', dados }, campo))
      if (emTexto(de) === emTexto(para)) return []
      if (LISTAS_DE_PESSOAS.has(campo)) return diferencasDaEquipe(campo, de, para, ficou.escalados ?? era.escalados)
      return mudancasEntre(rotuloDoCampo(campo), campo, de, para)
    })
}
