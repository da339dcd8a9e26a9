import type { AutorDaGravacao, MudancaDeDocumento } from '@nuvem/comum/acesso'
import { type DadosCrus, ehMapa } from '@nuvem/comum/valores'
import { paraComparar } from '@/data/texto/basico'
import { CARIMBOS_DA_FICHA, CONTA_BANCARIA } from '../camposDaFicha'

/** Coleção `funcionarios_historico`: uma entrada por gravação que mudou a ficha. Só o servidor a escreve. */
export interface RegistroDaFicha {
  id: string
  fichaId: string
  tipo: 'cadastrou' | 'mudou' | 'apagou'
  mudancas: MudancaDaFicha[]
  /** Quantos campos mudaram além dos que couberam. */
  cortadas: number
  mexeuNoBanco: boolean
  autorNome?: string
  autorUid?: string
  /** O nome veio do registro de atividades do mesmo minuto: a entrada é de antes de se gravar o autor. */
  autorPeloLog?: boolean
  authType?: string
  origem?: string
  quando: string
}

export interface RegistroGuardado extends RegistroDaFicha {
  /** O que o nome era antes desta mudança. Procura-se só no servidor, por `nomesDeAntes`. */
  nomeAnterior?: string
}

export interface MudancaDaFicha {
  /** "valeTransporte.trechos" para o que está dentro de um mapa. */
  campo: string
  /** Em texto; listas em JSON. Vazio é sem valor. */
  de: string
  para: string
}

const MAXIMO_DE_CAMPOS = 80
/** Uma lista maior que isto fica pela metade, e quem lê a entrada sabe que ela mudou, sem a ver. */
const MAIOR_TEXTO = 4_000
const ehDaConta = ({ campo }: MudancaDaFicha): boolean => CONTA_BANCARIA.includes(campo)

function emTexto(valor: unknown): string {
  if (valor === null || valor === undefined) return ''
  if (typeof valor === 'boolean') return valor ? 'sim' : 'nao'
  if (typeof valor !== 'object') return String(valor).slice(0, MAIOR_TEXTO)
  if ('$i' in valor) return new Date(Number(valor.$i)).toISOString()
  return JSON.stringify(valor).slice(0, MAIOR_TEXTO)
}

const mapaOuNada = (valor: unknown): boolean =>
  valor === null || valor === undefined || (ehMapa(valor) && !('$i' in valor))

/** Campo a campo, com o que está dentro dos mapas. */
export function diferencas(de: DadosCrus, para: DadosCrus, prefixo = ''): MudancaDaFicha[] {
  return [...new Set([...Object.keys(de), ...Object.keys(para)])].flatMap(nome => {
    const campo = prefixo + nome
    const antes = de[nome]
    const depois = para[nome]
    if (antes === depois || CARIMBOS_DA_FICHA.has(campo)) return []
    if ((ehMapa(antes) || ehMapa(depois)) && mapaOuNada(antes) && mapaOuNada(depois))
      return diferencas((antes ?? {}) as DadosCrus, (depois ?? {}) as DadosCrus, `${campo}.`)
    const mudanca = { campo, de: emTexto(antes), para: emTexto(depois) }
    return mudanca.de === mudanca.para ? [] : [mudanca]
  })
}

/** O nome que a pessoa deixou de ter; nenhum, quando só mudaram maiúsculas, acentos ou pontos. */
const nomeQueDeixou = (antes: DadosCrus | null, depois: DadosCrus | null) => {
  const nomeAnterior = antes?.nome
  return nomeAnterior && depois?.nome && paraComparar(nomeAnterior) !== paraComparar(depois.nome)
    ? { nomeAnterior }
    : null
}

/** O que o histórico guarda de uma gravação da ficha, com os valores de antes e de depois. */
export function contarMudancaDaFicha(
  { id, antes, depois }: MudancaDeDocumento,
  autor: AutorDaGravacao | null,
  agora: number,
): DadosCrus | null {
  if (!antes && !depois) return null
  const tipo = !antes ? 'cadastrou' : !depois ? 'apagou' : 'mudou'
  // A ficha apagada não continua existindo no histórico dela.
  const mudancas = tipo === 'apagou' ? [] : diferencas(antes ?? {}, depois ?? {})
  if (tipo === 'mudou' && !mudancas.length) return null
  return {
    fichaId: id,
    tipo,
    // A conta bancária primeiro: é a mudança que não pode ficar de fora.
    mudancas: mudancas.toSorted((a, b) => Number(ehDaConta(b)) - Number(ehDaConta(a))).slice(0, MAXIMO_DE_CAMPOS),
    cortadas: Math.max(0, mudancas.length - MAXIMO_DE_CAMPOS),
    mexeuNoBanco: mudancas.some(ehDaConta),
    quando: new Date(agora).toISOString(),
    ...nomeQueDeixou(antes, depois),
    ...(autor
      ? { autorUid: autor.uid, autorNome: autor.nome, authType: 'user' }
      : { authType: 'system', origem: 'sistema' }),
  }
}

/** Diz que havia um valor, sem dizer qual. */
const TAPADO = '•'

/** A entrada para quem só lê o quadro da equipe; nenhuma, quando ela só fala do que essa pessoa não vê. */
export function semOQueNaoPodeVer(registro: RegistroDaFicha, visiveis: ReadonlySet<string>): RegistroDaFicha[] {
  const mudancas = registro.mudancas.flatMap(mudanca => {
    if (visiveis.has(mudanca.campo)) return [mudanca]
    const { campo, de, para } = mudanca
    return campo === 'salarioCentavos' ? [{ campo, de: de && TAPADO, para: para && TAPADO }] : []
  })
  if (registro.tipo === 'mudou' && !mudancas.length) return []
  return [{ ...registro, mudancas, cortadas: 0, mexeuNoBanco: false }]
}
