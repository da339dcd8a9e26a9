import { conferirDocumento } from './caminhos'
import { chaveDeIgualdade, iguais } from './consulta'
import { ErroDaNuvem, erroDoDocumento } from './erros'
import { caminhoDeCampoValido, conferirDadosCrus, type DadosCrus, ehMapa, ehMarcaCrua, type Marca } from './valores'

/**
 * `gravar` troca o documento inteiro; `criar` só grava se ele não existir; `mesclar` junta os campos (mapa com mapa);
 * `atualizar` exige que exista e aceita campos com pontos; `apagar` não reclama de quem já não existe.
 */
export type Escrita = (
  | { op: 'gravar' | 'criar' | 'mesclar' | 'atualizar'; caminho: string; dados: DadosCrus }
  | { op: 'apagar'; caminho: string }
) & {
  /** Pede às salas que contem na trilha o que esta escrita faz; elas dizem o que contam mesmo sem pedido. */
  conta?: true
}

/** O que uma transação leu: versão 0 quer dizer que o documento não existia. */
export type Leitura = [caminho: string, versao: number]

export interface Gravacao {
  /** O id que torna a gravação única: enviada de novo, responde o mesmo e não grava outra vez. */
  id: string
  escritas: Escrita[]
  leituras?: Leitura[]
  /** Quanto tempo esperou no aparelho, sem sinal: o que não diz desde quando vale, vale do dia em que se fez. */
  esperouMs?: number
}

export const dadosDemais = (): ErroDaNuvem =>
  new ErroDaNuvem('invalid-argument', 'São dados demais para uma gravação só.')

const MAXIMO_DE_ESCRITAS = 1_000
/** Cada escrita copia o documento inteiro. */
const ESCRITAS_POR_DOCUMENTO = 20
const OPERACOES = new Set(['gravar', 'criar', 'mesclar', 'atualizar', 'apagar'])

export function conferirGravacao(g: unknown): Gravacao {
  const recusar = (porque: string): never => {
    throw new ErroDaNuvem('invalid-argument', `Gravação inválida: ${porque}.`)
  }
  if (!ehMapa(g) || !Array.isArray(g.escritas)) return recusar('forma desconhecida')
  if (typeof g.id !== 'string' || !/^[\w-]{8,64}$/.test(g.id)) return recusar('falta o id')
  if (!g.escritas.length) return recusar('nada a gravar')
  if (g.escritas.length > MAXIMO_DE_ESCRITAS) return recusar(`mais de ${MAXIMO_DE_ESCRITAS} documentos de uma vez`)
  const vezes = new Map<string, number>()
  for (const e of g.escritas) {
    if (!ehMapa(e) || !OPERACOES.has(e.op as string)) return recusar('operação desconhecida')
    const caminho = conferirDocumento(e.caminho)
    const vez = (vezes.get(caminho) ?? 0) + 1
    if (vez > ESCRITAS_POR_DOCUMENTO) return recusar(`mais de ${ESCRITAS_POR_DOCUMENTO} escritas no mesmo documento`)
    vezes.set(caminho, vez)
    if (e.conta !== undefined && e.conta !== true) return recusar('conta sem forma')
    if (e.op === 'apagar') continue
    if (!ehMapa(e.dados) || ehMarcaCrua(e.dados)) return recusar('documento sem campos')
    conferirDadosCrus(e.dados, true)
    if (e.op === 'atualizar' && !Object.keys(e.dados).every(caminhoDeCampoValido)) return recusar('nome de campo')
  }
  const { leituras = [], esperouMs = 0 } = g
  if (!Number.isSafeInteger(esperouMs)) return recusar('espera sem forma')
  if (!Array.isArray(leituras) || leituras.length > MAXIMO_DE_ESCRITAS) return recusar('leituras demais ou sem forma')
  for (const l of leituras) {
    if (!Array.isArray(l) || !Number.isSafeInteger(l[1])) return recusar('leitura malformada')
    conferirDocumento(l[0])
  }
  return g as unknown as Gravacao
}

const SEM_VALOR = Symbol('sem valor')

const TROCA_VENCIDA = 'troca-vencida'
const trocaVencida = (): ErroDaNuvem =>
  new ErroDaNuvem(
    'failed-precondition',
    'Outra pessoa mudou a mesma lista antes de esta gravação chegar. Abra de novo, confira e repita a mudança.',
    TROCA_VENCIDA,
  )
/** O valor que uma troca esperava encontrar já era outro: quem a pediu lê de novo e refaz a conta. */
export const ehTrocaVencida = (erro: unknown): boolean => erro instanceof ErroDaNuvem && erro.details === TROCA_VENCIDA

interface Momento {
  agora: number
  /** Ouve quantos itens de listas a escrita vai comparando; um item comprido vale por vários. */
  percorrer: (itens: number) => void
}

const LETRAS_DE_UM_ITEM = 200

function valorDaMarca(marca: Marca, atual: unknown, { agora, percorrer }: Momento): unknown {
  const lista = Array.isArray(atual) ? atual : []
  const chaveDe = (valor: unknown) => {
    const chave = chaveDeIgualdade(valor)
    percorrer(typeof chave === 'string' ? 1 + chave.length / LETRAS_DE_UM_ITEM : 1)
    return chave
  }
  const conjunto = (valores: unknown[]) => new Set(valores.map(chaveDe))
  switch (marca.$m) {
    case 'hora':
      return { $i: agora }
    case 'apagar':
      return SEM_VALOR
    case 'somar':
      return (typeof atual === 'number' ? atual : 0) + marca.v
    case 'trocar':
      if (!iguais(atual, marca.de)) throw trocaVencida()
      return marca.v
    case 'unir': {
      const ja = conjunto(lista)
      const novos = marca.v.filter(v => {
        const chave = chaveDe(v)
        return !ja.has(chave) && ja.add(chave)
      })
      return [...lista, ...novos]
    }
    case 'tirar': {
      const fora = conjunto(marca.v)
      return lista.filter(v => !fora.has(chaveDe(v)))
    }
  }
}

/** O valor pronto para guardar; `mesclar` junta mapa com mapa, senão o novo toma o lugar do atual. */
function resolver(novo: unknown, atual: unknown, momento: Momento, mesclar: boolean): unknown {
  if (ehMarcaCrua(novo)) return valorDaMarca(novo, atual, momento)
  if (!ehMapa(novo) || '$i' in novo) return novo
  const base = mesclar && ehMapa(atual) && !('$i' in atual) ? atual : {}
  return juntar(base, novo, momento, mesclar)
}

function juntar(base: DadosCrus, novos: DadosCrus, momento: Momento, mesclar: boolean): DadosCrus {
  const resultado = { ...base }
  for (const [campo, novo] of Object.entries(novos)) {
    const valor = resolver(novo, base[campo], momento, mesclar)
    if (valor === SEM_VALOR) delete resultado[campo]
    else resultado[campo] = valor
  }
  return resultado
}

/** Cada mapa é copiado uma vez só, por mais campos que mudem nele. */
function trocarNosCaminhos(antes: DadosCrus, novos: DadosCrus, momento: Momento): DadosCrus {
  const copias = new Set<unknown>()
  const copiado = (valor: unknown): DadosCrus => {
    if (copias.has(valor)) return valor as DadosCrus
    const copia = ehMapa(valor) && !('$i' in valor) ? { ...valor } : {}
    copias.add(copia)
    return copia
  }
  const depois = copiado(antes)
  for (const [caminho, novo] of Object.entries(novos)) {
    const partes = caminho.split('.')
    const campo = partes.pop()!
    let mapa = depois
    for (const parte of partes) {
      const dentro = copiado(mapa[parte])
      mapa[parte] = dentro
      mapa = dentro
    }
    const valor = resolver(novo, mapa[campo], momento, false)
    if (valor === SEM_VALOR) delete mapa[campo]
    else mapa[campo] = valor
  }
  return depois
}

/** Desde quando a gravação vale é um recado ao servidor, e não um campo: em registro nenhum se guarda. */
function camposAGuardar(dados: DadosCrus): DadosCrus {
  if (!Object.hasOwn(dados, 'valeDesde')) return dados
  const { valeDesde: _, viu: __, valiaDesde: ___, mudamDeDia: ____, jaValeram: _____, ...campos } = dados
  return campos
}

/** O documento depois da escrita; nulo quando deixa de existir. Nunca muda o que recebeu. */
export function aplicarEscrita(
  antes: DadosCrus | null,
  escrita: Escrita,
  agora: number,
  percorrer: Momento['percorrer'] = () => {},
): DadosCrus | null {
  if (escrita.op === 'apagar') return null
  const momento = { agora, percorrer }
  const dados = camposAGuardar(escrita.dados)
  switch (escrita.op) {
    case 'criar':
      if (antes) throw erroDoDocumento('already-exists', 'O documento já existe', escrita.caminho)
      return juntar({}, dados, momento, false)
    case 'gravar':
      return juntar({}, dados, momento, false)
    case 'mesclar':
      return juntar(antes ?? {}, dados, momento, true)
    case 'atualizar':
      if (!antes) throw erroDoDocumento('not-found', 'O documento não existe', escrita.caminho)
      return trocarNosCaminhos(antes, dados, momento)
  }
}
