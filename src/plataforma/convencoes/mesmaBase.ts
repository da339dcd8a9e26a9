import { chaveDoNome } from '@/cadastro/cargos/nomeDeCargo'
import type { ConvencaoDaBiblioteca } from '@/convencoes/tipos'
import { limparDocumento } from '@/data/texto/documento'

type Convencao = Omit<ConvencaoDaBiblioteca, 'id'>

const municipiosDe = ({ municipios = [] }: Convencao) => municipios.map(chaveDoNome)
const empresaDe = ({ tipo, empresaCnpj }: Convencao) => (tipo === 'act' ? limparDocumento(empresaCnpj) : '')

/** Sem municípios, é o estado inteiro, que cede a quem nomeia o município: as duas não disputam ninguém. */
function mesmoLugar(uma: Convencao, outra: Convencao): boolean {
  const dela = municipiosDe(uma)
  const daOutra = new Set(municipiosDe(outra))
  return dela.length ? dela.some(nome => daOutra.has(nome)) : daOutra.size === 0
}

/** As duas valem para as mesmas pessoas. */
export const mesmaBase = (uma: Convencao, outra: Convencao): boolean =>
  uma.uf === outra.uf &&
  uma.categoria === outra.categoria &&
  empresaDe(uma) === empresaDe(outra) &&
  mesmoLugar(uma, outra)

const acabaAntesDe = ({ vigenteAte }: Convencao, { vigenteDe }: Convencao) => !!vigenteAte && vigenteAte < vigenteDe

/** As que valem para as mesmas pessoas nos mesmos dias: entre elas, as contas não escolhem. */
export const concorrentes = (nova: Convencao, convencoes: readonly ConvencaoDaBiblioteca[]): ConvencaoDaBiblioteca[] =>
  convencoes.filter(outra => !acabaAntesDe(outra, nova) && !acabaAntesDe(nova, outra) && mesmaBase(outra, nova))
