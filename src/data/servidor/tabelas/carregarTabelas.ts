import { existsSync, readdirSync, readFileSync } from 'node:fs'
import { writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { criarPasta, darNome, PARCIAL } from '@nuvem/servidor/noDisco'
import type { TabelaCbo, TabelaCid10, TabelaDosProvedores, TabelasCarregadas } from '../../tabelas/carregadas'
import { lerCsv } from './lerCsv'

type Nome = keyof TabelasCarregadas

export const arquivoDaTabela = (dados: string, nome: string): string => join(dados, 'tabelas', `${nome}.json`)

const TEXTO = /\S/
const CATEGORIA = /^[A-Z]\d\d$/
const DIA = /^\d{4}-\d\d-\d\d$/

function ler<Coluna extends string>(pasta: string, arquivo: string, formas: Record<Coluna, RegExp>) {
  const caminho = join(pasta, arquivo)
  if (!existsSync(caminho)) throw new Error(`Falta o arquivo ${arquivo}.`)
  return lerCsv(arquivo, readFileSync(caminho), formas)
}

function montarCbo(pasta: string): TabelaCbo {
  // Um arquivo que passou por uma planilha perde os zeros da frente: é o tamanho do código que o denuncia.
  const nivel = (nome: string, digitos: number) =>
    ler(pasta, `cbo-${nome}.csv`, { codigo: new RegExp(`^\\d{${digitos}}$`), titulo: TEXTO })
  return {
    grandesGrupos: nivel('grandes-grupos', 1),
    subgruposPrincipais: nivel('subgrupos-principais', 2),
    subgrupos: nivel('subgrupos', 3),
    familias: nivel('familias', 4),
    ocupacoes: nivel('ocupacoes', 6),
    sinonimos: nivel('sinonimos', 6),
  }
}

/** Criados pela OMS depois da última edição brasileira, e comuns nos atestados. */
const DA_COVID: TabelaCid10['codigos'] = [
  ['U07.1', 'COVID-19, vírus identificado'],
  ['U07.2', 'COVID-19, vírus não identificado'],
  ['U09.9', 'Condição pós-COVID-19, não especificada'],
  ['U10.9', 'Síndrome inflamatória multissistêmica associada à COVID-19, não especificada'],
]

function montarCid10(pasta: string): TabelaCid10 {
  const capitulos = ler(pasta, 'cid10-capitulos.csv', { numero: /^\d+$/, de: CATEGORIA, ate: CATEGORIA, titulo: TEXTO })
  const lidos = [
    ...ler(pasta, 'cid10-subcategorias.csv', { codigo: /^[A-Z]\d\d(?:\.?\d)?$/, descricao: TEXTO }),
    ...ler(pasta, 'cid10-categorias.csv', { codigo: CATEGORIA, descricao: TEXTO }),
  ].map(({ codigo, descricao }) => [codigo.replace(/^(...)(\d)$/, '$1.$2'), descricao] as const)
  return {
    fonte: 'CID-10, edição de 2008 do DATASUS (Ministério da Saúde), com os códigos da OMS para a COVID-19',
    sistema: 'CID10',
    capitulos: capitulos.map(({ numero, de, ate, titulo }) => [Number(numero), de, ate, titulo]),
    // A categoria que não se divide vem nos dois arquivos.
    codigos: [...new Map([...DA_COVID, ...lidos])].sort(([a], [b]) => (a < b ? -1 : 1)),
  }
}

function montarPsc(pasta: string): TabelaDosProvedores {
  const [lista] = ler(pasta, 'psc-lista.csv', { emitida: DIA, assinada_por: TEXTO, proxima: DIA })
  return {
    emitidaEm: lista!.emitida,
    assinadaPor: lista!.assinada_por,
    proxima: lista!.proxima,
    provedores: ler(pasta, 'psc-provedores.csv', {
      codigo: /^[\w-]{1,100}$/,
      servico: TEXTO,
      marca: /^/,
      empresa: TEXTO,
      // É para lá que vai quem assina, com o CPF dele.
      endereco: /^https:\/\/[^\s?#]+$/,
    }),
  }
}

const MONTAR: { [N in Nome]: (pasta: string) => TabelasCarregadas[N] } = {
  cbo: montarCbo,
  cid10: montarCid10,
  psc: montarPsc,
}

export const NOMES_DAS_TABELAS = Object.keys(MONTAR) as Nome[]

/** Guarda as tabelas de que a pasta tem arquivos, e as devolve. Com um arquivo errado, nenhuma muda. */
export async function carregarTabelas(pasta: string, dados: string): Promise<Partial<TabelasCarregadas>> {
  const arquivos = readdirSync(pasta)
  const montadas = NOMES_DAS_TABELAS.filter(nome => arquivos.some(arquivo => arquivo.startsWith(`${nome}-`))).map(
    nome => [nome, MONTAR[nome](pasta)] as const,
  )
  if (!montadas.length) throw new Error(`Não há arquivos cbo-*.csv, cid10-*.csv nem psc-*.csv em ${pasta}.`)
  for (const [nome, tabela] of montadas) {
    const destino = arquivoDaTabela(dados, nome)
    await criarPasta(dirname(destino))
    // O servidor pode estar no ar: nunca vê o arquivo pela metade.
    await writeFile(destino + PARCIAL, JSON.stringify(tabela))
    await darNome(destino + PARCIAL, destino)
  }
  return Object.fromEntries(montadas)
}
