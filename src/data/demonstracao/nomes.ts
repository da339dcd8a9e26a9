/*
 * Draws people's names, and whole families whose surnames agree with one another. The lists are
 * split into words once, when the module loads, and every choice comes from the generator
 * received, so the order of the draws is part of the result. Adding a name to a list, or moving a
 * draw, changes the people that an existing seed gives.
 */
import type { Sorteio } from './sorteio'

/**
 * Names are separated by a space, so a compound name written here would become two. The keys also
 * define the type Sexo.
 */
const NOMES = {
  M: 'Adriano Alexandre Anderson André Antônio Bruno Carlos César Cláudio Cristiano Daniel Davi Diego Douglas Edson Eduardo Elias Emerson Fábio Felipe Fernando Francisco Gabriel Geraldo Gilberto Guilherme Gustavo Heitor Henrique Igor Ivan Jair Jefferson João Joel Jonas Jorge José Josué Juliano Leandro Leonardo Lucas Luciano Luiz Marcelo Márcio Marcos Mateus Maurício Michel Moisés Murilo Nelson Otávio Paulo Pedro Rafael Raimundo Renato Ricardo Roberto Rodrigo Rogério Samuel Sebastião Sérgio Sidnei Thiago Valdir Vagner Vinícius Vítor Wellington Wesley',
  F: 'Adriana Alessandra Aline Amanda Ana Andréa Ângela Aparecida Beatriz Bianca Bruna Camila Carla Carolina Cátia Célia Cíntia Cláudia Cristina Daniele Débora Denise Edna Elaine Eliane Elisângela Érica Fabiana Fernanda Flávia Francisca Gabriela Gisele Glória Helena Ingrid Isabel Ivone Jaqueline Joana Josefa Joyce Juliana Jussara Karina Larissa Letícia Lídia Lúcia Luciana Luíza Márcia Maria Mariana Marlene Marta Michele Mônica Natália Neide Patrícia Paula Priscila Raquel Regina Renata Rita Rosana Rosângela Sandra Sílvia Simone Solange Sônia Tatiana Tereza Valéria Vanessa Vera Vitória',
} as const
const SOBRENOMES =
  'Abreu Aguiar Almeida Alves Amaral Andrade Araújo Assis Azevedo Barbosa Barreto Barros Batista Borges Braga Brito Cabral Campos Cardoso Carvalho Castro Conceição Cordeiro Correia Costa Coutinho Cruz Cunha Dantas Dias Duarte Esteves Farias Fernandes Ferreira Figueiredo Fonseca Freitas Furtado Garcia Gomes Gonçalves Guimarães Lacerda Leal Leite Lima Lopes Macedo Machado Magalhães Maia Marinho Marques Martins Matos Medeiros Melo Mendes Menezes Miranda Monteiro Moraes Moreira Mota Moura Nascimento Neves Nogueira Nunes Oliveira Pacheco Paiva Peixoto Pereira Pinheiro Pinto Pires Queiroz Ramos Rangel Reis Ribeiro Rocha Rodrigues Sales Santana Santos Silva Silveira Siqueira Soares Souza Tavares Teixeira Teles Torres Valente Vargas Vasconcelos Viana Vieira Xavier'.split(
    ' ',
  )

export type Sexo = keyof typeof NOMES

const PRENOMES = { M: NOMES.M.split(' '), F: NOMES.F.split(' ') }

export const prenome = (sorteio: Sorteio, sexo: Sexo): string => sorteio.um(PRENOMES[sexo])
export const sobrenome = (sorteio: Sorteio): string => sorteio.um(SOBRENOMES)

/**
 * The particle that may go before the father's surname; a surname not listed here goes without
 * one.
 */
const PARTICULAS: Record<string, string> = {
  Conceição: 'da',
  Costa: 'da',
  Cruz: 'da',
  Cunha: 'da',
  Mota: 'da',
  Rocha: 'da',
  Silva: 'da',
  Almeida: 'de',
  Oliveira: 'de',
  Souza: 'de',
  Nascimento: 'do',
  Reis: 'dos',
  Santos: 'dos',
}

/** A mãe e o pai dão cada um o seu sobrenome, na ordem de costume. */
export function familiaDeExemplo(sorteio: Sorteio, sexo: Sexo) {
  // These two surnames are drawn first because the child and the parents share them: the mother's
  // name ends in one and the father's in the other.
  const daMae = sobrenome(sorteio)
  const doPai = sobrenome(sorteio)
  const primeiro = prenome(sorteio, sexo)
  // The second name is drawn only when the chance comes up, so the number of draws varies from one
  // person to the next.
  const segundo = sorteio.chance(0.25) ? prenome(sorteio, sexo) : ''
  const particula = sorteio.chance(0.5) && PARTICULAS[doPai]
  // Whatever is false, empty or undefined falls out before the join. Ana, with Costa from the
  // mother and Silva from the father, becomes "Ana Costa da Silva", or "Ana Costa Silva" without
  // the particle. A repeated first name or surname is written once, and about 15% of people have
  // no father's name.
  return {
    nome: [primeiro, segundo !== primeiro && segundo, daMae !== doPai && daMae, particula, doPai]
      .filter(Boolean)
      .join(' '),
    nomeMae: `${prenome(sorteio, 'F')} ${sobrenome(sorteio)} ${daMae}`,
    nomePai: sorteio.chance(0.85) ? `${prenome(sorteio, 'M')} ${sobrenome(sorteio)} ${doPai}` : '',
  }
}
