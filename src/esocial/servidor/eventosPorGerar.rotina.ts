import type { Banco } from '@nuvem/servidor/banco'
import { rotinaPorAmbiente } from '@nuvem/servidor/funcoes/funcao'
import type { Ocorrencia } from '@/afastamentos/tipos'
import type { Empresa } from '@/cadastro/tipos'
import { somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { emFatias } from '@/data/trabalho/emFatias'
import type { EscalaZerada } from '@/escalas/tipos'
import { acompanharAlteracao } from '../admissao/servidor/acompanharFicha'
import { quemMudouDePosto } from '../admissao/servidor/acompanharLotacao'
import { DIAS_PARA_TRAS } from '../afastamentos/afastamentosDaPessoa'
import { acompanharAfastamentos } from '../afastamentos/servidor/acompanharAfastamentos'
import { quemEnviaOEsocial } from '../empregador/convivencia'
import { COLECOES_DO_ESOCIAL } from '../eventos/colecoes'
import { naMesaDoServidor } from '../eventos/servidor/mesa'
import type { TransferenciaEntreEmpresas } from '../pessoas/transferencia/transferencia'
import { tentarDeNovo } from './tentarDeNovo'

/** Cabem as manhãs em que o servidor esteve parado. */
const DIAS_DE_CHEGADA = 10

/** A passagem a uma filial registra-se antes do dia dela, e o governo só aceita a alteração do contrato depois de valer. */
async function quemChegouAFilial(banco: Banco, ambiente: string): Promise<void> {
  const chegaram = await banco.buscar<TransferenciaEntreEmpresas>(
    `orgs/${ambiente}/${COLECOES_DO_ESOCIAL.transferencias}`,
    {
      filtros: [
        ['dtTransf', '>=', somarDias(hoje(), -DIAS_DE_CHEGADA)],
        ['dtTransf', '<=', hoje()],
      ],
    },
  )
  for (const { funcionarioId, dtTransf, mesmoEmpregador, situacao } of chegaram)
    if (mesmoEmpregador && situacao === 'feita')
      await naMesaDoServidor(banco, ambiente, mesa => acompanharAlteracao(mesa, funcionarioId, 'S-2206', dtTransf))
}

/** A volta de quem já estava afastado quando a empresa passou a enviar por aqui digita-se meses antes de chegar. */
async function quemVoltou(banco: Banco, ambiente: string): Promise<void> {
  const empresas = await banco.buscar<Empresa>(`orgs/${ambiente}/empresas`)
  const vesperas = new Set(
    empresas.flatMap(({ esocial }) => {
      const { desde } = quemEnviaOEsocial(esocial)
      return desde ? somarDias(`${desde}-01`, -1) : []
    }),
  )
  if (!vesperas.size) return
  const recentes = somarDias(hoje(), -DIAS_PARA_TRAS)
  const zeradas = await banco.buscar<EscalaZerada>(`orgs/${ambiente}/escalas_zeradas`, {
    filtros: [
      ['fimBusca', '>=', recentes],
      ['fimBusca', '<=', hoje()],
    ],
  })
  const atestados = await banco.buscar<Ocorrencia>(`orgs/${ambiente}/ocorrencias`, {
    filtros: [['data', 'in', [...vesperas].filter(vespera => vespera >= recentes)]],
  })
  const voltaram = new Set([
    ...zeradas
      .filter(({ inicio, fimBusca }) => [...vesperas].some(vespera => inicio <= vespera && vespera <= fimBusca))
      .map(({ funcionarioId }) => funcionarioId),
    ...atestados.filter(({ status }) => status === 'Atestado').map(({ funcionarioId }) => funcionarioId),
  ])
  await emFatias([...voltaram], id => acompanharAfastamentos(banco, ambiente, id), { semPressa: true })
}

/** O que faltava pode ter chegado de outro lado: o CBO de um cargo, o sindicato da empresa. */
export default rotinaPorAmbiente({
  quando: '20 5 * * *',
  async executar({ ambiente }, { banco }) {
    await quemChegouAFilial(banco, ambiente)
    await quemMudouDePosto(banco, ambiente, somarDias(hoje(), -DIAS_DE_CHEGADA))
    await quemVoltou(banco, ambiente)
    await tentarDeNovo(banco, ambiente)
  },
})
