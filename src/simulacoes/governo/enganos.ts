import { noServidor } from '@nuvem/cliente/funcoes'
import { mudancaPorDesfazer } from '@/cadastro/ficha/desfazerMudanca'
import { type Dia, diasEntre, somarDias } from '@/data/calendario/dias'
import type { Sorteio } from '@/data/demonstracao/sorteio'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { lerFicha } from '../escalaEPonto'
import type { Ato, Casa } from '../salarios/escritorio'
import { noContrato, type Vida } from '../salarios/mundo'

/* O aumento digitado na ficha errada, que alguém dias depois nota e desfaz. */

export interface Engano {
  desde: Dia
  sabe: Dia
  desfaz: Dia
  salario: number
}

/** Só de quem não tem outra mudança no ano: a ficha só desfaz a última. */
export function enganoDe(sorte: Sorteio, vida: Vida, { de, ate }: { de: Dia; ate: Dia }): Engano | null {
  if (vida.salario.length + vida.posto.length > 2 || !sorte.chance(0.15)) return null
  const sabe = somarDias(de, sorte.inteiro(2, diasEntre(de, ate)! - 2))
  const desfaz = somarDias(sabe, sorte.inteiro(1, 30))
  const desde = somarDias(sabe, -sorte.um([0, 0, 5, 20]))
  if (vida.saida || !noContrato(vida, somarDias(desde, -1))) return null
  return { desde, sabe, desfaz, salario: vida.salario[0]!.valor + 500_00 }
}

type MudarContrato = (id: string, aPartirDe: Dia, campos: { salarioCentavos: number }) => Promise<void>

export const atosDoEngano = (casa: Casa, id: string, engano: Engano, mudarContrato: MudarContrato): Ato[] => [
  { dia: engano.sabe, fazer: () => mudarContrato(id, engano.desde, { salarioCentavos: engano.salario }) },
  {
    dia: engano.desfaz,
    async fazer() {
      const ficha = await lerFicha(casa, id)
      const { registro, aPartirDe } = mudancaPorDesfazer(ficha)!
      await gravarEdicao('funcionarios', id, ficha, registro)
      await noServidor<typeof import('@/esocial/servidor/descartarMudancaDesfeita.funcao')>('descartarMudancaDesfeita')(
        {
          ...{ funcionarioId: id, aPartirDe },
        },
      )
    },
  },
]
