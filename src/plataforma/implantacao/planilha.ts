import { lerTitulo } from '@/cadastro/importacao/adivinharCampo'
import { type Celula, textoDaCelula } from '@/data/planilha/celula'
import { normalizarTexto, paraComparar, soDigitos } from '@/data/texto/basico'
import { limparDocumento } from '@/data/texto/documento'
import { somaDoTexto } from '@/data/texto/somaDoTexto'
import type { EmpresaDoGrupo } from './empresasDoGrupo'
import {
  documentoDosValores,
  type ItemParaEscolher,
  idDeItemDaResposta,
  maximoDeItens,
  validarValores,
  valoresParaTexto,
} from './respostas'
import type { CampoDaPergunta, ItemDaResposta, PerguntaDaImplantacao, TipoDeCampo, Valores } from './tipos'
import { camposQueFaltam, campoVisivel, respostaParaTexto } from './valoresDosCampos'

export interface ContextoDaPlanilha {
  /** Os itens que já estão na resposta. */
  existentes: readonly ItemDaResposta[]
  /** As do grupo, como foram respondidas. */
  empresas: readonly EmpresaDoGrupo[]
  /** Os itens das outras listas, pela pergunta. */
  listas: Readonly<Partial<Record<string, readonly ItemParaEscolher[]>>>
  /** O id do item que diz isto. */
  novoId: (oQueDiz: string) => string
}

/** A mesma linha tem o mesmo id: duas pessoas que mandem a planilha ao mesmo tempo não a põem duas vezes na lista. */
export function idsDasLinhas(existentes: ContextoDaPlanilha['existentes']): ContextoDaPlanilha['novoId'] {
  const usados = new Set(existentes.map(({ _id }) => _id))
  return oQueDiz => {
    const daLinha = somaDoTexto(oQueDiz) + somaDoTexto(oQueDiz, oQueDiz.length)
    const id = usados.has(daLinha) ? idDeItemDaResposta() : daLinha
    usados.add(id)
    return id
  }
}

export interface ErroDaPlanilha {
  /** O número da linha na planilha: o cabeçalho é a 1. */
  linha: number
  campo?: string
  coluna?: string
  mensagem: string
}

export interface LinhasImportadas {
  boas: ItemDaResposta<string>[]
  erros: ErroDaPlanilha[]
  /** As linhas iguais a um item da lista ou a uma linha de antes. */
  repetidas: number[]
  colunasIgnoradas: string[]
  faltamColunas: string[]
  /** As linhas com alguma célula preenchida. */
  total: number
}

/** O campo que cada coluna preenche; de duas com o mesmo, vale a do título mais certo. */
export function colunasDaPlanilha(
  { campos }: Pick<PerguntaDaImplantacao, 'campos'>,
  cabecalhos: readonly Celula[],
): (string | undefined)[] {
  // Do mais certo ao menos: o rótulo de um campo ganha do outro nome de outro.
  const nomes = campos
    .flatMap(({ id, rotulo, naPlanilha = [] }) =>
      [rotulo, id, ...naPlanilha].map((nome, ordem) => ({ id, nome, ordem })),
    )
    .sort((a, b) => a.ordem - b.ordem)
  const titulos = cabecalhos.map(cabecalho => lerTitulo(textoDaCelula(cabecalho)))
  const ids = cabecalhos.map((): string | undefined => undefined)
  for (const { id, nome } of nomes) {
    const coluna = titulos.indexOf(lerTitulo(nome))
    if (coluna >= 0 && !ids[coluna] && !ids.includes(id)) ids[coluna] = id
  }
  return ids
}

const TAMANHO_DO_NUMERO: Partial<Record<TipoDeCampo, number>> = { cpf: 11, cnpj: 14, cep: 8 }

/** A planilha perde os zeros da frente do que toma por número. */
function comOsZeros(texto: string, tamanho: number): string {
  const faltam = tamanho - texto.length
  return /^\d+$/.test(texto) && faltam >= 1 && faltam <= 3 ? texto.padStart(tamanho, '0') : texto
}

function mesmoDocumento(texto: string, documento: string): boolean {
  const procurado = limparDocumento(documento)
  const escritos = [limparDocumento(texto), soDigitos(texto), comOsZeros(texto, procurado.length)]
  return procurado.length >= 11 && escritos.includes(procurado)
}

const comoNome = (texto: string): string => normalizarTexto(texto).trim()

// Uma célula lógica do Excel chega em inglês.
const SIM = new Set(['sim', 's', 'x', 'yes', '1', 'verdadeiro', 'true'])
const NAO = new Set(['nao', 'n', '0', 'no', 'falso', 'false'])

type CelulaLida = { valor?: string; erro?: undefined } | { erro: string; valor?: undefined }

function simOuNao(nome: string): CelulaLida {
  if (SIM.has(nome)) return { valor: 'sim' }
  return NAO.has(nome) ? { valor: 'nao' } : { erro: 'Use Sim ou Não.' }
}

function opcaoEscrita({ opcoes = [], lerOpcao }: CampoDaPergunta, nome: string): CelulaLida {
  const opcao =
    opcoes.find(({ valor, rotulo }) => comoNome(valor) === nome || comoNome(rotulo) === nome) ??
    opcoes.find(({ valor }) => valor === lerOpcao?.(nome))
  return opcao ? { valor: opcao.valor } : { erro: `Use uma destas: ${opcoes.map(({ rotulo }) => rotulo).join(', ')}.` }
}

function empresaEscrita(texto: string, { empresas }: Pick<ContextoDaPlanilha, 'empresas'>): CelulaLida {
  const empresa =
    empresas.find(({ cnpj }) => mesmoDocumento(texto, cnpj)) ??
    empresas.find(({ nome }) => comoNome(nome) === comoNome(texto))
  return empresa
    ? { valor: empresa.id }
    : { erro: 'Empresa não encontrada: responda primeiro as empresas do grupo e use a razão social ou o CNPJ.' }
}

function itemEscrito({ lista = '' }: CampoDaPergunta, texto: string, { listas }: Pick<ContextoDaPlanilha, 'listas'>) {
  const achados = (listas[lista] ?? []).filter(
    ({ nome, documento }) => comoNome(nome) === comoNome(texto) || mesmoDocumento(texto, documento),
  )
  if (achados.length > 1) return { erro: `Há mais de um "${texto}" na outra lista: deixe os nomes diferentes.` }
  return achados[0]
    ? { valor: achados[0].id }
    : { erro: `"${texto}" não está na outra lista. Cadastre antes ou confira o nome.` }
}

/** O que a célula diria se fosse digitada no campo; vazia, não diz nada. */
export function valorDaCelula(
  campo: CampoDaPergunta,
  celula: Celula,
  contexto: Pick<ContextoDaPlanilha, 'empresas' | 'listas'>,
): CelulaLida {
  const texto = textoDaCelula(celula).trim()
  if (!texto) return {}
  const { tipo } = campo
  if (tipo === 'simNao') return simOuNao(comoNome(texto))
  if (tipo === 'escolha') return opcaoEscrita(campo, comoNome(texto))
  if (tipo === 'empresa') return empresaEscrita(texto, contexto)
  if (tipo === 'itemDaLista') return itemEscrito(campo, texto, contexto)
  return { valor: comOsZeros(texto, TAMANHO_DO_NUMERO[tipo] ?? 0) }
}

/** O que faz de dois itens o mesmo: o CPF ou o CNPJ; sem eles, os campos que a lista diz. "" num item em branco. */
export function chaveDoItem(pergunta: Pick<PerguntaDaImplantacao, 'campos' | 'item'>, valores: Valores): string {
  const documento = documentoDosValores(pergunta, valores)
  if (documento || !pergunta.item) return documento
  const { tituloDoItem, identidade = [tituloDoItem] } = pergunta.item
  const partes = identidade.map(id => paraComparar(respostaParaTexto({ tipo: 'texto' }, valores[id])))
  return partes.some(Boolean) ? partes.join('|') : ''
}

type LinhaLida = { valores: Valores } | { erros: Omit<ErroDaPlanilha, 'linha'>[] }

function lerLinha(
  pergunta: PerguntaDaImplantacao,
  celulas: readonly { campo: CampoDaPergunta; coluna: string; celula: Celula }[],
  linha: number,
  contexto: ContextoDaPlanilha,
): LinhaLida {
  const lidas = celulas.map(({ campo, coluna, celula }) => ({
    campo,
    coluna,
    ...valorDaCelula(campo, celula, contexto),
  }))
  const recusadas = lidas.flatMap(({ campo, coluna, erro }) =>
    erro ? [{ campo: campo.id, coluna, mensagem: erro }] : [],
  )
  if (recusadas.length) return { erros: recusadas }

  const escritos: Valores<string> = Object.fromEntries(
    lidas.flatMap(({ campo, valor }) => (valor ? [[campo.id, valor]] : [])),
  )
  const aVista = pergunta.campos.filter(campo => escritos[campo.id] && campoVisivel(campo, escritos))
  const validados = validarValores(pergunta, Object.fromEntries(aVista.map(({ id }) => [id, escritos[id]])), linha)
  if (!validados.ok)
    return {
      erros: validados.erros.map(({ campo, mensagem }) => ({
        campo,
        coluna: pergunta.campos.find(({ id }) => id === campo)?.rotulo,
        mensagem,
      })),
    }
  const faltam = camposQueFaltam(pergunta.campos, validados.valores).map(({ rotulo }) => rotulo)
  return faltam.length ? { erros: [{ mensagem: `Falta: ${faltam.join(', ')}.` }] } : { valores: validados.valores }
}

/** Cada linha vira um item novo da lista, ou diz por que não. */
export function importarLinhasDaLista(
  pergunta: PerguntaDaImplantacao,
  cabecalhos: readonly Celula[],
  linhas: readonly (readonly Celula[])[],
  contexto: ContextoDaPlanilha,
): LinhasImportadas {
  const titulos = cabecalhos.map(cabecalho => textoDaCelula(cabecalho).trim())
  const ids = colunasDaPlanilha(pergunta, cabecalhos)
  const colunas = ids.flatMap((id, indice) => {
    const campo = pergunta.campos.find(doCampo => doCampo.id === id)
    return campo ? [{ campo, indice, coluna: titulos[indice] ?? '' }] : []
  })
  const importadas: LinhasImportadas = {
    boas: [],
    erros: [],
    repetidas: [],
    colunasIgnoradas: titulos.filter((titulo, i) => titulo && !ids[i]),
    faltamColunas: pergunta.campos
      .filter(({ id, obrigatorio, mostrarSe }) => obrigatorio && !mostrarSe && !ids.includes(id))
      .map(({ rotulo }) => rotulo),
    total: 0,
  }
  const maximo = maximoDeItens(pergunta)
  const conhecidos = new Set(contexto.existentes.map(({ valores }) => chaveDoItem(pergunta, valores)))
  const escritas = linhas.map(celulas => celulas.map(celula => textoDaCelula(celula).trim()))
  const porQueFica = pergunta.item?.deFora?.(titulos, escritas)
  const deFora: ErroDaPlanilha[] = []

  linhas.forEach((celulas, i) => {
    if (!escritas[i]!.some(Boolean)) return
    const linha = i + 2
    importadas.total++
    const motivo = porQueFica?.(escritas[i]!)
    if (motivo) {
      deFora.push({ linha, mensagem: `Fica de fora: ${motivo}.` })
      return
    }
    const daLinha = colunas.map(({ indice, ...coluna }) => ({ ...coluna, celula: celulas[indice] ?? '' }))
    const lida = lerLinha(pergunta, daLinha, linha, contexto)
    if ('erros' in lida) {
      importadas.erros.push(...lida.erros.map(erro => ({ linha, ...erro })))
      return
    }
    const chave = chaveDoItem(pergunta, lida.valores)
    if (chave && conhecidos.has(chave)) importadas.repetidas.push(linha)
    else if (contexto.existentes.length + importadas.boas.length >= maximo)
      importadas.erros.push({ linha, mensagem: `Passou do máximo de ${maximo} itens desta lista.` })
    else {
      conhecidos.add(chave)
      const valores = valoresParaTexto(pergunta, lida.valores)
      importadas.boas.push({ _id: contexto.novoId(JSON.stringify(valores)), valores })
    }
  })
  // Podem ser muitas: primeiro vem o que se corrige.
  importadas.erros.push(...deFora)
  return importadas
}
