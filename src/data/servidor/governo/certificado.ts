import { recusa } from '@nuvem/comum/erros'
import type { Lote } from '@nuvem/servidor/banco'
import type { Meios } from '@nuvem/servidor/funcoes/funcao'
import type { Dia } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'

/** O A1 de uma empresa, já aberto. É um só para o eSocial, a EFD-Reinf e a nota fiscal. */
export interface Certificado {
  cnpj: string
  /** O instante em que vence. */
  validoAte: string
  /** Em PEM, como o `titular` e a `cadeia` das autoridades acima dele. */
  chave: string
  titular: string
  cadeia: string[]
}

export interface ResumoDoCertificado {
  guardado: boolean
  cnpj?: string
  validade?: Dia
  vencido?: boolean
}

type ComCofre = Pick<Meios, 'cofre'>

const nomeNoCofre = (empresaId: string) => `certificado-a1/${empresaId}`

const estaVencido = ({ validoAte }: Certificado) => Date.parse(validoAte) <= Date.now()

export const resumoDoCertificado = (certificado: Certificado | null): ResumoDoCertificado =>
  certificado
    ? {
        guardado: true,
        cnpj: certificado.cnpj,
        validade: diaNoFuso(certificado.validoAte),
        vencido: estaVencido(certificado),
      }
    : { guardado: false }

export const guardarCertificado = (
  { cofre }: ComCofre,
  orgId: string,
  empresaId: string,
  certificado: Certificado,
  lote?: Lote,
): Promise<void> => cofre.guardar(orgId, nomeNoCofre(empresaId), certificado, lote)

export const apagarCertificado = ({ cofre }: ComCofre, orgId: string, empresaId: string, lote: Lote): Promise<void> =>
  cofre.apagar(orgId, nomeNoCofre(empresaId), lote)

export const certificadoGuardado = ({ cofre }: ComCofre, orgId: string, empresaId: string) =>
  cofre.ler<Certificado>(orgId, nomeNoCofre(empresaId))

/** O certificado com que se assina e se conecta agora; recusa, dizendo por quê, quando não há um que valha. */
export async function certificadoParaUsar(
  meios: ComCofre,
  orgId: string,
  { id, nome }: { id: string; nome: string },
): Promise<Certificado> {
  const certificado = await certificadoGuardado(meios, orgId, id)
  if (certificado && !estaVencido(certificado)) return certificado
  throw recusa(
    `${certificado ? `O certificado de ${nome} venceu` : `${nome} não tem certificado digital guardado`}. Envie o arquivo A1 na aba "Ambiente e certificado" da Central do eSocial.`,
  )
}
