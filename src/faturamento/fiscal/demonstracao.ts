/*
 * Builds the fiscal part of the demonstration data: one settings document and the fiscal map of
 * two companies. It starts from the default catalogue, fills in example values for three
 * municipalities, and then signs what should appear confirmed with the same functions that later
 * check the confirmations. Services outside EM_USO get no confirmation, so they show up as still
 * to be confirmed.
 */
import { SERVICOS, VIGILANCIA } from '@/cadastro/demonstracao/empresas'
import { somarMeses } from '@/data/calendario/dias'
import { documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { BASE_MUNICIPAL } from './baseMunicipal'
import { assinaturaDoIbsCbs, assinaturaDoMunicipio, assinaturaDoServico } from './confirmacoes'
import { lerServicosFiscais } from './lerServicosFiscais'

const RIO = '3304557'
const COM_POSTO = [RIO, '3303302', '3301702']
const EM_USO = ['vigilancia', 'limpeza', 'mao-de-obra']
const INSCRICOES = { [VIGILANCIA]: '04812367', [SERVICOS]: '05930418' }

/** O catálogo padrão, com alíquota e prazo de exemplo onde há posto. Só o que está em uso foi confirmado. */
export const parte: ParteDaDemonstracao = {
  depoisDe: ['cadastro'],
  gerar(hoje) {
    const { versao, servicos, ibscbs, ...padrao } = lerServicosFiscais(null)
    // The rate and the deadline must be filled in before the signatures are computed, because both
    // are signed; signing the bare defaults would leave these municipalities unconfirmed.
    const municipios = padrao.municipios
      .filter(({ ibge }) => COM_POSTO.includes(ibge))
      .map(municipio => ({ ...municipio, issPct: 5, prazoCancelamentoDias: 30 }))
    // These keys have to match the ones the confirmation lookup uses: ibscbs, servico:id and
    // municipio:ibge.
    const assinaturas = [
      ['ibscbs', assinaturaDoIbsCbs(ibscbs)],
      ...servicos.filter(({ id }) => EM_USO.includes(id)).map(um => [`servico:${um.id}`, assinaturaDoServico(um)]),
      ...municipios.map(um => [`municipio:${um.ibge}`, assinaturaDoMunicipio(um)]),
    ]
    const autoria = { por: 'Administração', porUid: '', em: `${somarMeses(hoje, -15)}T14:00:00.000Z` }
    const confirmacoes = assinaturas.map(([chave, assinatura]) => [
      chave,
      { ...autoria, assinatura, foraDaFaixa: false },
    ])
    // The companies use the simulado provider, and dadosFiscaisDaEmpresa reads that as homologacao
    // whatever ambiente says.
    return [
      documento('config', {
        id: 'servicos_fiscais',
        versao,
        baseFiscalAplicada: BASE_MUNICIPAL.versao,
        servicos,
        municipios,
        ibscbs,
        confirmacoes: Object.fromEntries(confirmacoes),
      }),
      ...Object.entries(INSCRICOES).map(([id, inscricaoMunicipal]) =>
        documento('empresas', {
          id,
          fiscal: {
            provedor: 'simulado',
            ambiente: 'homologacao',
            municipioIbge: RIO,
            serieDps: '1',
            inscricaoMunicipal,
          },
        }),
      ),
    ]
  },
}
