/*
 * Short builders for the fields of a question, with the options and address fields that several
 * questions can share.
 */
import type { CampoDaPergunta, OpcaoDoCampo, TipoDeCampo } from '../tipos'

type Mais = Omit<CampoDaPergunta, 'id' | 'rotulo' | 'tipo'>

/**
 * `Mais` leaves out id, rotulo and tipo, so the final spread cannot replace the first three
 * arguments.
 */
export const campo = (id: string, rotulo: string, tipo: TipoDeCampo, mais: Mais = {}): CampoDaPergunta => ({
  id,
  rotulo,
  tipo,
  ...mais,
})

export const opcoes = (...pares: readonly (readonly [valor: string, rotulo: string])[]): OpcaoDoCampo[] =>
  pares.map(([valor, rotulo]) => ({ valor, rotulo }))

export const quando = (campo: string, ...em: string[]): NonNullable<CampoDaPergunta['mostrarSe']> => ({ campo, em })

export const opcoesSimNaoNaoSei = opcoes(['sim', 'Sim'], ['nao', 'Não'], ['naoSei', 'Ainda não sei'])

/**
 * destinos.ts reads these ids by name in emPartes, where `cidade` becomes `municipio`; an id
 * renamed only here would leave that part of the address without its answer.
 */
export const camposDeEndereco: readonly CampoDaPergunta[] = [
  campo('cep', 'CEP', 'cep', { obrigatorio: true }),
  campo('logradouro', 'Rua', 'texto', {
    obrigatorio: true,
    max: 160,
    naPlanilha: ['Endereço', 'Logradouro'],
  }),
  campo('numero', 'Número', 'texto', { max: 20, naPlanilha: ['Nº', 'Num'] }),
  campo('complemento', 'Complemento', 'texto', { max: 80 }),
  campo('bairro', 'Bairro', 'texto', { max: 80 }),
  campo('cidade', 'Cidade', 'texto', { obrigatorio: true, max: 80, naPlanilha: ['Município'] }),
  campo('uf', 'UF', 'uf', { obrigatorio: true, naPlanilha: ['Estado'] }),
]
