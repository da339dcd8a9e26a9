import type { Mes } from '@/data/calendario/dias'
import type { ItemAplicado } from '../colecoes'
import { type CampoDoCadastro, camposDoCadastro, type DestinoDaPergunta, destinosDasPerguntas } from '../destinos'
import type { PerguntaDaImplantacao, RespostaDaImplantacao, Valores } from '../tipos'
import { respostaParaTexto } from '../valoresDosCampos'
import { listaDeFabrica } from './cadastros'
import {
  type Campos,
  comCampos,
  ehDatada,
  emVigor,
  type ListaDoRegistro,
  type Lugar,
  mesmoValor,
  naLista,
  noCampo,
  noElemento,
  semConteudo,
} from './comparar'

/** Um pedaço de resposta, que preenche um registro do cliente. */
export interface Alvo {
  pergunta: PerguntaDaImplantacao
  destino: DestinoDaPergunta
  /** O id do item ou da empresa respondida; "geral" nas respostas de uma só. */
  item: string
  valores: Valores
}

export const DE_UMA_SO = 'geral'

export function alvosDaResposta(
  pergunta: PerguntaDaImplantacao,
  valor: RespostaDaImplantacao | null | undefined,
): Alvo[] {
  const destino = destinosDasPerguntas[pergunta.id]
  if (!destino || !valor) return []
  const alvo = (item: string, valores: Valores): Alvo => ({ pergunta, destino, item, valores })
  if (valor.forma === 'unica') return [alvo(DE_UMA_SO, valor.valores)]
  if (valor.forma === 'lista') return valor.itens.map(({ _id, valores }) => alvo(_id, valores))
  return Object.entries(valor.porEmpresa).map(([id, valores]) => alvo(id, valores))
}

/** Os ids dos outros itens que este cita: o registro deles tem de existir primeiro. */
export function itensCitados({ pergunta, item, valores }: Alvo): string[] {
  const citados = pergunta.campos.flatMap(({ id, tipo }) =>
    (tipo === 'empresa' || tipo === 'itemDaLista') && valores[id] ? String(valores[id]) : [],
  )
  return pergunta.forma === 'porEmpresa' ? [item, ...citados] : citados
}

export const nomeDoAlvo = ({ pergunta, valores }: Alvo): string => {
  const titulo = pergunta.item?.tituloDoItem
  return titulo ? respostaParaTexto({ tipo: 'texto' }, valores[titulo]) : ''
}

export interface Comparado extends Pick<ItemAplicado, 'campo' | 'rotulo' | 'novo' | 'entra'> {
  lugar: Lugar
  noSistema: unknown
  comEle?: Campos
}

export interface Situacao {
  registroDe: (itemId: string) => string | undefined
  mesAtual: Mes
}

const camposDe = ({ pergunta, item, valores }: Alvo, { registroDe, mesAtual }: Situacao): CampoDoCadastro[] => {
  const empresaId = pergunta.forma === 'porEmpresa' ? registroDe(item) : undefined
  return camposDoCadastro(pergunta, valores, { registroDe, mesAtual, ...(empresaId && { empresaId }) })
}

/** O que a resposta diz de um registro, todo junto. */
export const dadosDoAlvo = (alvo: Alvo, situacao: Situacao): Campos =>
  camposDe(alvo, situacao).reduce<Campos>(
    (dados, { campo, valor, comEle }) => comCampos(dados, { [campo]: valor, ...comEle }),
    {},
  )

function listaDoAlvo({ pergunta, destino, item }: Alvo, { registroDe }: Situacao): ListaDoRegistro | null {
  if (!destino.lista) return null
  const { campo, chave } = destino.lista
  const empresaId = pergunta.forma === 'porEmpresa' ? (registroDe(item) ?? '') : ''
  return { caminho: campo.replace('{empresa}', empresaId), chave, deFabrica: listaDeFabrica(destino.colecao, campo) }
}

/** Onde está um item que já entrou: `novo` é o que se gravou nele. */
export function lugarDoItem(alvo: Alvo, situacao: Situacao, { campo, novo }: ItemAplicado): Lugar {
  const lista = listaDoAlvo(alvo, situacao)
  if (!lista) return noCampo(campo)
  return campo === lista.caminho
    ? naLista(lista, novo as Campos)
    : noElemento(lista, dadosDoAlvo(alvo, situacao), campo)
}

/** O campo vazio se preenche; o que tem outro valor espera a decisão de quem atende o cliente. */
export function situacaoAoComparar({ noSistema, novo }: Pick<Comparado, 'noSistema' | 'novo'>) {
  if (semConteudo(noSistema)) return 'aplicada'
  return mesmoValor(noSistema, novo) ? 'igual' : 'aguardando'
}

/** Cada campo respondido ao lado do que o sistema tem. */
export function compararComORegistro(alvo: Alvo, situacao: Situacao, registro: Campos): Comparado[] {
  const campos = camposDe(alvo, situacao)
  const lista = listaDoAlvo(alvo, situacao)
  if (!lista)
    return campos.map(({ campo, rotulo, valor: novo, comEle }) => {
      const lugar = noCampo(campo)
      return { campo, rotulo, novo, lugar, noSistema: lugar.ler(registro) ?? null, ...(comEle && { comEle }) }
    })

  const elemento = dadosDoAlvo(alvo, situacao)
  const existente = naLista(lista, elemento).ler(registro)
  if (existente && !ehDatada(lista))
    return campos.map(({ campo, rotulo, valor: novo }) => {
      const lugar = noElemento(lista, elemento, campo)
      return { campo, rotulo, novo, lugar, noSistema: lugar.ler(registro) ?? null }
    })
  // Uma versão nova traz da anterior o que não se perguntou.
  const anterior = ehDatada(lista) ? emVigor(registro, lista, situacao.mesAtual) : null
  const novo = { ...anterior, ...elemento }
  return [
    {
      campo: lista.caminho,
      rotulo: alvo.pergunta.titulo,
      novo,
      entra: 'acrescentar',
      lugar: naLista(lista, novo),
      noSistema: anterior,
    },
  ]
}
