import { ehMapa } from '@nuvem/comum/valores'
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

const DE_UMA_SO = 'geral'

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

type Lados = Pick<Comparado, 'noSistema' | 'novo' | 'entra'>

/** Um elemento novo toma o lugar do que vale: o que o do sistema tem a mais também é diferença. */
export const jaEstaDito = ({ noSistema, novo, entra }: Lados): boolean =>
  !semConteudo(noSistema) && mesmoValor(noSistema, novo) && (!entra || mesmoValor(novo, noSistema))

/** O campo vazio se preenche; o que tem outro valor espera a decisão de quem atende o cliente. */
export function situacaoAoComparar(lados: Lados) {
  if (semConteudo(lados.noSistema)) return 'aplicada'
  return jaEstaDito(lados) ? 'igual' : 'aguardando'
}

const CODIGOS_DA_CIDADE = ['ibge', 'municipioIbge']

/** O que não se pergunta fica: o nome de quem já recebia as cobranças, e o código do município noutra rua da mesma cidade. */
function comOsPormenores(novo: unknown, atual: unknown): unknown {
  if (Array.isArray(novo) && Array.isArray(atual))
    return novo.map(um => atual.find(outro => mesmoValor(outro, um)) ?? um)
  if (!ehMapa(novo) || !ehMapa(atual)) return novo
  const iguais = ['uf', 'municipio', 'cidade'].every(parte => mesmoValor(atual[parte], novo[parte]))
  const codigos = CODIGOS_DA_CIDADE.flatMap(codigo => (atual[codigo] ? [[codigo, atual[codigo]]] : []))
  return iguais ? { ...novo, ...Object.fromEntries(codigos) } : novo
}

/** Os dois dizem alguma coisa, e não a mesma. */
const difere = (um: unknown, outro: unknown) => !semConteudo(um) && !semConteudo(outro) && !mesmoValor(um, outro)

function compararCampo({ campo, rotulo, valor, comEle = {} }: CampoDoCadastro, registro: Campos): Comparado {
  const lugar = noCampo(campo)
  const atual = lugar.ler(registro) ?? null
  const comparado = { campo, rotulo, lugar, novo: comOsPormenores(valor, atual) }
  const deOutraForma = Object.keys(comEle).flatMap(outro =>
    difere(registro[outro], comEle[outro]) ? String(registro[outro]) : [],
  )
  // Um cadastro antigo só diz o endereço numa linha, ou só a cidade: também é um valor, e não se troca sem perguntar.
  if (semConteudo(atual)) return { ...comparado, noSistema: deOutraForma.join(', ') || atual, comEle }
  const escolhidoAParte = ehMapa(atual) && Object.keys(comEle).some(outro => difere(registro[outro], atual[outro]))
  return { ...comparado, noSistema: atual, ...(!escolhidoAParte && { comEle }) }
}

/** Cada campo respondido ao lado do que o sistema tem. */
export function compararComORegistro(alvo: Alvo, situacao: Situacao, registro: Campos): Comparado[] {
  const campos = camposDe(alvo, situacao)
  const lista = listaDoAlvo(alvo, situacao)
  if (!lista) return campos.map(campo => compararCampo(campo, registro))

  const elemento = dadosDoAlvo(alvo, situacao)
  const existente = naLista(lista, elemento).ler(registro)
  if (existente && !ehDatada(lista))
    return campos.map(({ campo, rotulo, valor: novo }) => {
      const lugar = noElemento(lista, elemento, campo)
      return { campo, rotulo, novo, lugar, noSistema: lugar.ler(registro) ?? null }
    })
  // Uma versão nova traz da anterior o que não se perguntou; o que se respondeu que não há, não.
  const anterior = ehDatada(lista) ? emVigor(registro, lista, situacao.mesAtual) : null
  const novo = Object.fromEntries(Object.entries({ ...anterior, ...elemento }).filter(([, valor]) => valor !== null))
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
