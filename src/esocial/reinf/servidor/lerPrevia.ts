/*
 * Gathers everything needed to work out a company's R-2020 events for a month and hands it to
 * montarEventosR2020. It starts from the notes and the faturas dated around the month, follows the
 * notes to older faturas, and then reads all the notes of the faturas found, with their contracts
 * and clients. The reading is deliberately wider than the month and covers the whole organisation,
 * so perApur and empresa go along for the assembly. The accepted events of the current environment
 * are passed too.
 */
import { CAMPO_ID } from '@nuvem/comum/consulta'
import type { Banco } from '@nuvem/servidor/banco'
import { ambienteDoEsocial } from '@/cadastro/esocial/ambiente'
import type { Cliente, Empresa } from '@/cadastro/tipos'
import type { BaseParaCalculo } from '@/data/base/linhas'
import { type Mes, proximaCompetencia, somarDias } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { lerServicosFiscais } from '@/faturamento/fiscal/lerServicosFiscais'
import type { Contrato, Fatura, NotaFiscalServico } from '@/faturamento/tipos'
import { montarEventosR2020 } from '../montarEventosR2020'
import { COLECOES_DA_REINF, type ConfigDaReinf, type EventoReinf, type PreviaDaReinf } from '../tipos'

/**
 * Size of each 'in' search; 1,200 distinct values become three searches of 500, 500 and 200.
 */
const VALORES_POR_BUSCA = 500

/** Lê só as faturas do mês e as que têm nota nele, por mais antigas que sejam. */
export async function lerPrevia(
  banco: Banco,
  orgId: string,
  empresa: Empresa,
  perApur: Mes,
  baseLegal: BaseParaCalculo,
): Promise<PreviaDaReinf> {
  // Um dia de folga de cada lado: a hora da nota pode estar em outro fuso.
  const de = somarDias(`${perApur}-01`, -1)
  // The upper limit is exclusive. For 2024-05 the search runs from 2024-04-30 up to, but not
  // including, 2024-06-02, so a time on 2024-06-01 still enters.
  const ate = `${proximaCompetencia(perApur)}-02`
  // Makes one search per field and joins the results, because a record matching in either date is
  // enough. One that matches in both comes twice.
  const noMes = async <T>(colecao: string, ...campos: string[]) => {
    const buscas = campos.map(campo =>
      banco.buscar<T>(`orgs/${orgId}/${colecao}`, {
        filtros: [
          [campo, '>=', de],
          [campo, '<', ate],
        ],
      }),
    )
    return (await Promise.all(buscas)).flat()
  }
  // Empty and repeated values are dropped first. splice removes from the list as it searches,
  // which is what ends the loop, and an empty list makes no search at all.
  const dentre = async <T>(colecao: string, valores: (string | undefined)[], campo: string = CAMPO_ID) => {
    const procurados = [...new Set(valores.flatMap(valor => valor || []))]
    const achados: (T & { id: string })[] = []
    while (procurados.length)
      achados.push(
        ...(await banco.buscar<T>(`orgs/${orgId}/${colecao}`, {
          filtros: [[campo, 'in', procurados.splice(0, VALORES_POR_BUSCA)]],
        })),
      )
    return achados
  }

  const emitidas = await noMes<NotaFiscalServico>('notas_fiscais', 'dhEmi', 'autorizadaEm')
  // Indexing by id merges the repeats: a fatura found by its own date and again through a note
  // remains once.
  const doMes = mapaPorId([
    ...(await noMes<Fatura>('faturas', 'dataEmissao', 'dataNotaFiscal')),
    ...(await dentre<Fatura>(
      'faturas',
      emitidas.map(nota => nota.faturaId),
    )),
  ])
  const faturas = [...doMes.values()]
  // The notes are read again by faturaId because a fatura of the month may also have notes dated
  // outside the range read above.
  const [notas, contratos, clientes, config] = await Promise.all([
    dentre<NotaFiscalServico>('notas_fiscais', [...doMes.keys()], 'faturaId'),
    dentre<Contrato>(
      'contratos',
      faturas.map(fatura => fatura.contratoId),
    ).then(mapaPorId),
    dentre<Cliente>(
      'clientes',
      faturas.map(fatura => fatura.clienteId),
    ).then(mapaPorId),
    banco.ler(`orgs/${orgId}/config/servicos_fiscais`).then(lerServicosFiscais),
  ])
  const notasPorFatura = agruparPor(notas, nota => nota.faturaId)
  const raizDaReinf = (colecao: keyof typeof COLECOES_DA_REINF) => `orgs/${orgId}/${COLECOES_DA_REINF[colecao]}`
  const ambiente = ambienteDoEsocial(await banco.ler<ConfigDaReinf>(`${raizDaReinf('config')}/${empresa.id}`))
  const eventos = await banco.buscar<EventoReinf>(raizDaReinf('eventos'), {
    filtros: [
      ['empresaId', '==', empresa.id],
      ['perApur', '==', perApur],
    ],
  })
  // Events accepted in another environment do not count as declared in this one.
  const aceitos = eventos.filter(um => um.situacao === 'aceito' && um.ambiente === ambiente)
  const mes = { faturas, contratos, clientes, empresa, config, notasPorFatura, perApur, aceitos }
  return montarEventosR2020(mes, baseLegal)
}
