import { somarDias } from '@/data/calendario/dias'
import { passaNaEmpresa } from '@/data/empresa/escopo'
import { faturaDeEventoComoFatura } from '@/noites/faturas/faturaDeEventoComoFatura'
import type { FaturaDeEvento, RemessaDeEvento } from '@/noites/tipos'
import { veValores } from '@/sessao/permissoes/direitos'
import { estaAoAlcance } from '@/sessao/permissoes/limites'
import { remessaDoPix } from '../../casar/pixDasRemessas'
import { RecusaDoJaLancado } from '../../casar/recusa'
import type { LinhaNaMesa } from '../../casar/servidor/executarNaLinha'
import { lerPix } from '../../casar/servidor/mesa'
import { JANELA_DE_DIAS } from '../../casar/titulo'
import { dinheiroDeEvento } from '../dinheiroDeEvento'

/** A página não mostrou este dinheiro a quem não o alcança: a recusa não diz de quem é. */
const DE_OUTRO_ACESSO =
  'Este valor é o de um lançamento dos eventos que o seu acesso não mostra. Criar outro contaria o dinheiro duas vezes: peça a quem cuida do dinheiro dos eventos que case esta linha.'

export async function recusarDinheiroDeEvento({ t, raiz, linha, conta, contexto }: LinhaNaMesa): Promise<void> {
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
  const achado = dinheiroDeEvento(titulos, linha, conta?.id)
  if (!achado) return
  const { id } = achado.titulo
  const [colecao, registro] = entrou
    ? (['eventos_faturas', [...abertas, ...pagas].find(um => um.id === id)] as const)
    : (['eventos_remessas', remessas.find(um => um.id === remessaDoPix(id).remessaId)] as const)
  const { ator } = contexto
  const mostra = veValores(ator) && estaAoAlcance(colecao, ator, { id: registro!.id, dados: { ...registro } })
  throw new RecusaDoJaLancado(mostra ? achado.aviso : DE_OUTRO_ACESSO)
}
