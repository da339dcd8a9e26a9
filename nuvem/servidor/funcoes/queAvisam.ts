import type { Meios } from './funcao'

/** O que cada um destes serviços muda sem passar pelo banco de quem o chama. */
const MUDAM = {
  contas: ['criar', 'mudar', 'definirSenha', 'revogar', 'apagar'],
  arquivos: ['guardar', 'apagar'],
  // O código que se acertou está gasto.
  codigos: ['conferir'],
} as const satisfies { [S in keyof Meios]?: readonly (keyof Meios[S])[] }

function queAvisa<S extends object>(servico: S, mudam: readonly PropertyKey[], aoMudar: () => void): S {
  return new Proxy(servico, {
    get(_, nome) {
      const valor: unknown = Reflect.get(servico, nome)
      if (typeof valor !== 'function') return valor
      return (...dados: unknown[]) => {
        if (mudam.includes(nome)) aoMudar()
        return valor.apply(servico, dados)
      }
    },
  })
}

/** Os mesmos serviços, que dizem a `aoMudar` quando se lhes pede que mudem alguma coisa. */
export const queAvisam = ({ contas, arquivos, codigos }: Pick<Meios, keyof typeof MUDAM>, aoMudar: () => void) => ({
  contas: queAvisa(contas, MUDAM.contas, aoMudar),
  arquivos: queAvisa(arquivos, MUDAM.arquivos, aoMudar),
  codigos: queAvisa(codigos, MUDAM.codigos, aoMudar),
})
