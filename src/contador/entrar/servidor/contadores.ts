import { MarcaDeEscrita } from '@nuvem/comum/valores'

/** Na raiz, e nenhuma regra de acesso a abre. */
export const caminhoDoContador = (uid: string): string => `contadores/${uid}`

export interface Autenticador {
  confirmado: boolean
  /** O último intervalo de 30 segundos cujo código foi aceito. */
  ultimoPasso?: number
  erros?: number
  esperaAte?: number
}

export interface RegistroDoContador {
  /** Onde já aceitou um convite. Só diz onde procurar: quem admite é o vínculo. */
  ambientes?: string[]
  autenticador?: Autenticador | null
  /** A conta nasceu de um convite que não provava de quem é o e-mail: pode não ser do dono dele. */
  semProva?: true
}

export const comOAmbiente = (orgId: string) => ({ ambientes: new MarcaDeEscrita({ $m: 'unir', v: [orgId] }) })
