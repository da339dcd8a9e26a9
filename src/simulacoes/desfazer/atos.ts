import { atosDosAcessos } from './acessos'
import { atosDasFaturas, atosDosContratos } from './clientes'
import { atosDaFolha, atosDasContas } from './dinheiro'
import { atosDaEscala } from './escala'
import type { Mundo } from './gemeos'
import { atosDoMaterial } from './material'
import { atosDasPessoas } from './pessoas'
import { atosDaRua } from './rua'

/** O que se faz em cada sala, pelas funções que as telas chamam, e como se desfaz. */
export const atosDe = (mundo: Mundo) => ({
  pessoas: atosDasPessoas(mundo),
  escala: atosDaEscala(mundo),
  faturas: atosDasFaturas(mundo),
  contratos: atosDosContratos(mundo),
  contas: atosDasContas(mundo),
  folha: atosDaFolha(mundo),
  material: atosDoMaterial(mundo),
  rua: atosDaRua(mundo),
  acessos: atosDosAcessos(mundo),
})
