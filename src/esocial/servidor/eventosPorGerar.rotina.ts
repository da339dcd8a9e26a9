import type { Banco } from '@nuvem/servidor/banco'
import { rotinaPorAmbiente } from '@nuvem/servidor/funcoes/funcao'
import { somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { acompanharAlteracao } from '../admissao/servidor/acompanharFicha'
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

/** O que faltava pode ter chegado de outro lado: o CBO de um cargo, o sindicato da empresa. */
export default rotinaPorAmbiente({
  quando: '20 5 * * *',
  async executar({ ambiente }, { banco }) {
    await quemChegouAFilial(banco, ambiente)
    await tentarDeNovo(banco, ambiente)
  },
})
