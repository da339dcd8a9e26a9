import { readFile } from 'node:fs/promises'
import { recusa } from '@nuvem/comum/erros'
import type { Meios } from '@nuvem/servidor/funcoes/funcao'
import type { MetodoDeAssinatura } from '../../tipos'
import type { EspecieDeCertificado, Raizes } from './cadeiaDeConfianca'

/** O ajuste com o arquivo PEM das raízes de cada espécie. */
const AJUSTES: Readonly<Record<EspecieDeCertificado, string>> = {
  certificado: 'GOVERNO_RAIZES',
  govbr: 'CONTA_DO_GOVERNO_RAIZES',
}
const UM_PEM = /-----BEGIN CERTIFICATE-----[\s\S]+?-----END CERTIFICATE-----/g

type ComAjustes = Pick<Meios, 'ajustes'>

/** Só as dos métodos que quem enviou permitiu a esta pessoa. */
export async function raizesDeConfianca(
  { ajustes }: ComAjustes,
  metodos: readonly MetodoDeAssinatura[],
): Promise<Raizes> {
  const ler = async (especie: EspecieDeCertificado): Promise<string[]> => {
    const arquivo = metodos.includes(especie) && ajustes.variaveis[AJUSTES[especie]]
    return arquivo ? ((await readFile(arquivo, 'utf8')).match(UM_PEM) ?? []) : []
  }
  const raizes = { certificado: await ler('certificado'), govbr: await ler('govbr') }
  if (!raizes.certificado.length && !raizes.govbr.length)
    throw recusa('A assinatura digital não está configurada neste servidor. Fale com quem enviou o documento.')
  return raizes
}

/** Não se oferece o que este servidor não sabe conferir; a quem só podia assinar assim, diz-se ao tentar. */
export function metodosQueServem({ ajustes }: ComAjustes, metodos: MetodoDeAssinatura[]): MetodoDeAssinatura[] {
  const servem = metodos.filter(metodo => metodo === 'codigo' || ajustes.variaveis[AJUSTES[metodo]])
  return servem.length ? servem : metodos
}
