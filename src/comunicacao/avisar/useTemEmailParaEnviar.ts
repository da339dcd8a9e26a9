import { noServidor } from '@nuvem/cliente/funcoes'
import { useAmbiente } from '@/data/leituras/ganchos'
import { useLeitura } from '@/data/leituras/useLeitura'

const temEmailParaEnviar = noServidor<typeof import('./servidor/temEmailParaEnviar.funcao')>('temEmailParaEnviar')

/** Onde se conecta o e-mail da empresa. */
export const CONECTAR_O_EMAIL = '/app/central-comunicacao?aba=remetentes'

/** Se há conta por onde mandar um e-mail, da empresa ou do servidor. Indefinido enquanto não se sabe. */
export const useTemEmailParaEnviar = (): boolean | undefined =>
  useLeitura(useAmbiente(), () => temEmailParaEnviar({})).atual?.valor
