import { somarDias } from '@/data/calendario/dias'
import { passaNaEmpresa } from '@/data/empresa/escopo'
import { veValores } from '@/eventos/acesso'
import { faturaDeEventoComoFatura } from '@/noites/faturas/faturaDeEventoComoFatura'
import type { FaturaDeEvento, RemessaDeEvento } from '@/noites/tipos'
import { recusarSe } from '../../casar/recusa'
import type { LinhaNaMesa } from '../../casar/servidor/executarNaLinha'
import { lerPix } from '../../casar/servidor/mesa'
import { JANELA_DE_DIAS } from '../../casar/titulo'
import { dinheiroDeEvento } from '../dinheiroDeEvento'

/** A quem não vê o dinheiro dos eventos, a página não teria o que oferecer no lugar. */
export async function recusarDinheiroDeEvento({ t, raiz, linha, conta, contexto }: LinhaNaMesa): Promise<void> {
  if (!veValores(contexto.ator)) return
  const [de, ate] = [somarDias(linha.data, -JANELA_DE_DIAS), somarDias(linha.data, JANELA_DE_DIAS)]
  const entrou = linha.valorCentavos > 0
  const abertas = entrou
    ? await t.buscar<FaturaDeEvento>(`${raiz}/eventos_faturas`, { filtros: [['status', '==', 'emitida']] })
    : []
  const pagas = entrou
    ? await t.buscar<FaturaDeEvento>(`${raiz}/eventos_faturas`, {
        filtros: [
          ['pagoEm', '>=', de],
          ['pagoEm', '<=', ate],
        ],
      })
    : []
  const remessas = entrou
    ? []
    : await t.buscar<RemessaDeEvento>(`${raiz}/eventos_remessas`, {
        filtros: [
          ['data', '>=', de],
          ['data', '<=', ate],
        ],
      })
  const daEmpresa = ({ empresaId }: { empresaId?: string }) => passaNaEmpresa(empresaId, conta?.empresaId)
  const titulos = {
    faturas: [...abertas, ...pagas].map(faturaDeEventoComoFatura).filter(daEmpresa),
    despesas: (await lerPix(t, raiz, remessas)).filter(daEmpresa),
  }
  recusarSe(dinheiroDeEvento(titulos, linha, conta?.id)?.aviso)
}
