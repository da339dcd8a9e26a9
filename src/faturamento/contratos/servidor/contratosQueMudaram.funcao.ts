import { SEMPRE } from '@nuvem/comum/anteriores'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import type { Dia } from '@/data/calendario/dias'
import { type ComPassado, desdeQuandoVale, naData, ultimoDiaEmQue } from '@/data/passado/passado'
import { estaAoAlcance } from '@/sessao/permissoes/limites'
import { cuidaDoFaturamento } from '../../direitos'
import { comoLista } from '../../fatura/leitura'
import type { Contrato } from '../../tipos'
import { PARTES_DO_CONTRATO } from '../contratoNoMes'
import { reajustesEmOrdem, valorReajustadoDoMes } from '../valorDoMes'

/** Só o que diz quanto e como se cobra, e com o preço de então: o que depois se combinou é assunto de quem o tem agora. */
function soParaCobrar(contrato: Contrato & ComPassado, ate: Dia): Contrato & ComPassado {
  const { id, numero, descricao, status, clienteId, empresaId, diaVencimento, calendarioFaturamento } = contrato
  const { retencoes, fiscal, administracaoPublica, enderecos, valoresAceitosPorAno, faturamento } = contrato
  return {
    id,
    numero,
    descricao,
    status,
    clienteId,
    empresaId,
    diaVencimento,
    calendarioFaturamento,
    retencoes,
    fiscal,
    administracaoPublica,
    enderecos,
    faturamento: { automatico: faturamento?.automatico },
    valorMensalCentavos: valorReajustadoDoMes(contrato, ate.slice(0, 7)).valorCentavos,
    anteriores: contrato.anteriores?.filter(um => /^(valorMensalCentavos|status)$/.test(um.campo) && um.ate < ate),
    reajustes: reajustesEmOrdem(contrato).filter(({ em }) => em <= ate),
    aditivos: comoLista(contrato.aditivos).filter(({ data }) => data <= ate),
    valoresAceitosPorAno: comoLista(valoresAceitosPorAno).filter(({ ano }) => ano <= Number(ate.slice(0, 4))),
  }
}

/**
 * Quem só alcança alguns clientes ou empresas já não lê o contrato que passou a outro, e o serviço de antes ainda é ele que o
 * cobra: vai como se tivesse a vigência dos meses que foram seus.
 */
export default funcao({
  entrada: z.object({}),
  quem: cuidaDoFaturamento,
  async executar(_, { banco, ator }): Promise<Contrato[]> {
    const alcanca = ({ id, ...dados }: Contrato) => estaAoAlcance('contratos', ator, { id, dados })
    const contratos = await banco.buscar<Contrato & ComPassado>(`orgs/${ator.orgId}/contratos`)
    return contratos.flatMap(contrato => {
      const ultimo = ultimoDiaEmQue(contrato, alcanca)
      if (!ultimo) return []
      const deEntao = naData(contrato, ultimo)
      const { vigenciaInicio = '', vigenciaFim } = deEntao
      const desde = PARTES_DO_CONTRATO.map(campo => desdeQuandoVale(contrato, campo, ultimo)).filter(
        dia => dia !== SEMPRE,
      )
      return {
        ...soParaCobrar(deEntao, ultimo),
        vigenciaInicio: [vigenciaInicio, ...desde].sort().at(-1)!,
        vigenciaFim: vigenciaFim && vigenciaFim < ultimo ? vigenciaFim : ultimo,
      }
    })
  },
})
