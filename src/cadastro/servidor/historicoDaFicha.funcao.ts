import { ErroDaNuvem } from '@nuvem/comum/erros'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { umId } from '@/data/servidor/umId'
import { leColecaoInteira } from '@/sessao/permissoes/dados'
import { acesso } from '../acesso'
import { type RegistroDaFicha, semOQueNaoPodeVer } from '../ficha/registroDoHistorico'
import { lerFicha } from './fichas'

const POR_PAGINA = 50
const QUADRO = acesso.funcionarios_quadro!

const Lugar = z.object({ quando: z.string().max(40), id: z.string().max(80) })

export interface PaginaDoHistorico {
  /** Da mais nova para a mais antiga. */
  registros: RegistroDaFicha[]
  /** Onde a página seguinte começa; nulo na última. */
  seguinte: z.infer<typeof Lugar> | null
}

/** Quem mudou o quê numa ficha e nas que ela juntou. Os salários não saem do servidor para quem não os pode ver. */
export default funcao({
  entrada: z.object({ fichaId: umId, depoisDe: Lugar.nullable() }),
  quem: ator => ator.role !== 'Dispositivo' && leColecaoInteira('funcionarios_quadro', ator),
  async executar({ fichaId, depoisDe }, contexto): Promise<PaginaDoHistorico> {
    const { ator, banco } = contexto
    const ficha = await lerFicha(contexto, fichaId)
    if (!ficha) throw new ErroDaNuvem('not-found', 'Esta ficha não existe mais.')
    const lidos = await banco.buscar(`orgs/${ator.orgId}/funcionarios_historico`, {
      filtros: [['fichaId', 'in', [fichaId, ...(ficha.juntouFichas ?? [])]]],
      ordem: [['quando', 'desc']],
      limite: POR_PAGINA + 1,
      ...(depoisDe && { depoisDe: { valores: [depoisDe.quando], id: depoisDe.id } }),
    })
    const daPagina = lidos.slice(0, POR_PAGINA)
    const ultimo = daPagina.at(-1)
    // A juntada some sem a pessoa sair: quem conta isso é a entrada da ficha que ficou.
    const registros = daPagina
      .filter(registro => registro.fichaId === fichaId || registro.tipo !== 'apagou')
      .map(({ nomeAnterior: _, ...registro }) => registro)
    const ocultos = QUADRO.ocultos?.(ator) ?? []
    const visiveis = new Set(QUADRO.copiaDe!.campos.filter(campo => !ocultos.includes(campo)))
    return {
      registros: leColecaoInteira('funcionarios', ator)
        ? registros
        : registros.flatMap(registro => semOQueNaoPodeVer(registro, visiveis)),
      seguinte: lidos.length > POR_PAGINA && ultimo ? { quando: ultimo.quando, id: ultimo.id } : null,
    }
  },
})
