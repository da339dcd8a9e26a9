import { noServidor } from '@nuvem/cliente/funcoes'
import { useLeitura } from '@/data/leituras/useLeitura'
import { useTemServidor } from '@/data/offline/useTemServidor'
import { mensagemDeErro } from '@/sessao/erros/frases'
import type { DatasDoRecibo } from './mediaDasFerias'

const oQueConta = noServidor<typeof import('./servidor/oQueContaNasFerias.funcao')>('oQueContaNasFerias')
const NADA: readonly never[] = []

/**
 * As faltas que tiram dias de férias, os afastamentos em que elas não se marcam, os meses que eles levaram inteiros e as parcelas do 13º
 * que elas já não adiantam; e, das `ferias` que se vão pagar, se o recibo conta o que quem pergunta não vê: pergunta-se outra vez quando
 * mudam os registros que vê. Responde o servidor, com as contas com que depois aceita as férias: parte delas vem do que nem todos leem.
 */
export function useOQueContaNasFerias(
  pessoas: readonly string[],
  ferias?: DatasDoRecibo,
  aVista: readonly { id: string }[] = [],
) {
  const semServidor = !useTemServidor()
  const chave = semServidor || !pessoas.length ? null : [...pessoas, ...aVista.map(({ id }) => id)].join()
  const { atual, ultimoValor = {} } = useLeitura(chave, () => oQueConta({ pessoas: [...pessoas], ferias }))
  const faltaLer = pessoas.some(id => !ultimoValor[id])
  const erro = faltaLer && atual?.erro
  return {
    carregando: faltaLer && !erro,
    semRede: faltaLer && semServidor,
    erro: erro && mensagemDeErro(erro, 'ler as faltas'),
    de: (id: string) => ultimoValor[id]?.faltas ?? NADA,
    mesesSemTrabalho: (id: string) => ultimoValor[id]?.mesesSemTrabalho ?? NADA,
    afastada: (id: string) => ultimoValor[id]?.afastada ?? NADA,
    /** Sem resposta, ainda não se sabe do que agora está à vista. */
    foraDoAlcance: (id: string) => (chave ? atual?.valor : ultimoValor)?.[id]?.foraDoAlcance,
    parcelasDoDecimo: (id: string) => ultimoValor[id]?.parcelasDoDecimo ?? NADA,
  }
}
