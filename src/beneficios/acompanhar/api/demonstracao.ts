/*
 * Seeds the demonstration with API settings in rehearsal mode, switched off and without a
 * credential.
 */
import { SERVICOS, VIGILANCIA } from '@/cadastro/demonstracao/empresas'
import type { ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { AJUSTES_DA_API, idDoAjusteDaApi, PROVEDORES_DE_API } from './podeEnviarPelaApi'

/** O ensaio fica à espera de que o Admin digite uma credencial qualquer. */
export const parte: ParteDaDemonstracao = {
  depoisDe: ['cadastro'],
  // One document per pair of company and provider: two companies and one provider give two, and
  // another provider would add two more.
  gerar: () =>
    [SERVICOS, VIGILANCIA].flatMap(empresaId =>
      [...PROVEDORES_DE_API.keys()].map(fornecedora => ({
        colecao: AJUSTES_DA_API,
        id: idDoAjusteDaApi(empresaId, fornecedora),
        dados: { empresaId, fornecedora, temCredencial: false, ligado: false, ambiente: 'homologacao', ensaio: true },
      })),
    ),
}
