import type { Meios } from '@nuvem/servidor/funcoes/funcao'
import { type Dia, somarDias, somarMeses } from '@/data/calendario/dias'
import { fimDoDiaNoFuso } from '@/data/calendario/fuso'
import type { MarcaDaCentral } from '@/data/contador/marcaDaCentral'
import { caminhoDoContador, comOAmbiente } from '../../entrar/servidor/contadores'
import { VINCULOS } from '../../tipos'
import { CONTADORA_DE_EXEMPLO, EMPRESA_DO_CONTADOR } from '../demonstracao/contadores'

/**
 * Fora dos dados de exemplo, que se semeiam em qualquer ambiente: este vínculo é de uma conta que entra de verdade.
 * Devolve a marca do ambiente, religado com divergência e por isso sem trava.
 */
export async function abrirCentralDeExemplo(
  { banco, contas }: Pick<Meios, 'banco' | 'contas'>,
  orgId: string,
  hoje: Dia,
): Promise<MarcaDaCentral> {
  const { uid, nome } = CONTADORA_DE_EXEMPLO
  const haDias = (dias: number) => `${somarDias(hoje, -dias)}T13:00:00.000Z`
  await banco.mesclar(caminhoDoContador(uid), comOAmbiente(orgId))
  await banco.gravar(`orgs/${orgId}/${VINCULOS}/${uid}`, {
    orgId,
    uid,
    nome,
    email: (await contas.ler(uid))?.email,
    perfil: 'responsavel',
    situacao: 'ATIVO',
    empresas: [EMPRESA_DO_CONTADOR],
    validoAte: new Date(fimDoDiaNoFuso(somarMeses(hoje, 24))!),
    crc: { numero: '104233/O-5', uf: 'RJ' },
    demo: true,
  })
  return {
    acesso: true,
    trava: false,
    ativadaEm: haDias(120),
    linhaDeBaseEm: haDias(110),
    sequencia: 10,
    desde: haDias(5),
    motivo: 'religada-com-divergencia',
  }
}
