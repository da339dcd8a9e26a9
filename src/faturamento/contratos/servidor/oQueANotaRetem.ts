import type { Filtro } from '@nuvem/comum/consulta'
import type { Transacao } from '@nuvem/servidor/banco'
import type { Cliente, Empresa } from '@/cadastro/tipos'
import type { Dia } from '@/data/calendario/dias'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import type { Posto } from '@/escalas/tipos'
import type { ContextoDoFaturamento } from '../../emitir/aFaturar'
import { retencoesDaEmissao } from '../../emitir/retencoesDaEmissao'
import type { Contrato } from '../../tipos'
import { clientesQueTeve, contratoDaFatura } from '../contratoNoMes'
import type { NotaAReter } from '../retencoesDaPrevista'

interface DoContrato {
  contrato: Contrato
  clientes: readonly Cliente[]
  hoje: Dia
}

/**
 * A fatura que sai sozinha, e a que ainda se vai emitir, retêm o que reteriam se alguém as emitisse hoje: pela lei, com a central do
 * contador, e o ISS de cada cidade.
 */
export async function lerOQueANotaRetem(
  t: Transacao,
  raiz: string,
  { contrato: gravado, clientes, hoje }: DoContrato,
  contexto: ContextoDoFaturamento,
) {
  const filtros = [['clienteId', 'in', clientesQueTeve(gravado)]] satisfies Filtro[]
  const postosDoCliente = await t.buscar<Posto>(`${raiz}/postos`, { filtros })
  const empresas = mapaPorId(await t.buscar<Empresa>(`${raiz}/empresas`))
  const reter = (nota: NotaAReter) => {
    const contrato = contratoDaFatura(gravado, nota)
    const empresa = empresas.get(contrato.empresaId ?? '') ?? null
    const cliente = clientes.find(({ id }) => id === contrato.clienteId) ?? null
    return retencoesDaEmissao(nota, { ...contexto, contrato, hoje, postosDoCliente, empresa, cliente })
  }
  return { reter, empresas }
}
