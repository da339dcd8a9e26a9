import { bancoDeDados, colecaoPorCaminho, consulta, lerConsulta, onde, type Restricao } from '@nuvem/cliente/banco'
import type { Mes } from '@/data/calendario/dias'
import { type AgregadoDeUso, lerAgregado } from './agregado'
import { type ArquivosDoCliente, lerArquivosDoCliente, lotesALer, usoDoMes } from './usoDoMes'
import { lerRetratos, type UsoDoProjeto } from './usoDoServidor'

export interface FluxoDoMes {
  porOrg: Record<string, AgregadoDeUso>
  retratos: UsoDoProjeto[]
  espaco: Record<string, ArquivosDoCliente>
}

// Do servidor: a cópia do aparelho não teria o que se acaba de contar.
const ler = async (colecao: string, ...restricoes: Restricao[]) =>
  (await lerConsulta(consulta(colecaoPorCaminho(bancoDeDados, colecao), ...restricoes), { de: 'servidor' })).docs

/** Tudo o que a tela do fluxo de dados mostra de um mês, de todos os clientes. */
export async function lerFluxoDoMes(mes: Mes): Promise<FluxoDoMes> {
  const lendoRetratos = ler('uso_dados_projeto', onde('dia', '>=', `${mes}-01`), onde('dia', '<=', `${mes}-31`))
  const lendoEspaco = ler('espaco_uso')
  const mensais = (await ler('uso_dados_mes', onde('mes', '==', mes))).map(doc => lerAgregado(doc.data()))
  const { depoisDe, ate } = lotesALer(mensais, mes)
  const lotes = await ler('uso_dados', onde('dia', '>', depoisDe), onde('dia', '<=', ate))
  return {
    porOrg: usoDoMes(
      mensais,
      lotes.map(doc => doc.data()),
    ),
    retratos: lerRetratos((await lendoRetratos).map(doc => doc.data())),
    espaco: Object.fromEntries((await lendoEspaco).map(doc => [doc.id, lerArquivosDoCliente(doc.data())])),
  }
}
