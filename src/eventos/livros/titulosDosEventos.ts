import type { Empresa } from '@/cadastro/tipos'
import { type Dia, ehDiaIso } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { diaEMes } from '@/data/calendario/textos'
import { faturaEmitidaOuPaga } from '@/data/empresa/faturas'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { type Despesa, ORIGEM_DOS_EVENTOS } from '@/data/lancamentos/despesa'
import { limparDocumento } from '@/data/texto/documento'
import { empresaQueEmite } from '@/faturamento/cobrar/recebimento'
import type { Fatura } from '@/faturamento/tipos'
import { CATEGORIAS_DA_PONTE } from '@/folha/contas/categoriasDaFolha'
import { noiteSeCobra } from '../faturas/fatura'
import { faturaDeEventoComoFatura } from '../faturas/faturaDeEventoComoFatura'
import { foiAoBanco } from '../pagamentoDaPresenca'
import { etiquetaDaDiaria, valorPagoDaDiaria } from '../remessas/estadoDasDiarias'
import type { EventoEmLista } from '../tipos'
import type { DiariaDeEvento, FaturaDeEvento, RemessaDeEvento } from '../tiposDaNoite'

export interface RegistrosDosEventos {
  faturas: readonly FaturaDeEvento[]
  diarias: readonly DiariaDeEvento[]
  /** As que têm alguma destas diárias. */
  remessas: readonly RemessaDeEvento[]
  /** As noites das diárias que ainda não foram ao banco. */
  noites: readonly EventoEmLista[]
  empresas: readonly Empresa[]
  /** A pessoa só alcança estas empresas: o que outra cobrou ou pagou fica de fora. */
  soEstasEmpresas?: boolean
  /** A que cobra as casas, nos ajustes dos eventos. */
  empresaEmissoraId?: string | undefined
}

export interface TitulosDosEventos {
  faturas: Fatura[]
  despesas: Despesa[]
}

/** A que foi ao banco conta sempre; a que ainda se deve, desde que a noite se encerra. */
export const contaNosLivros = (
  diaria: Pick<DiariaDeEvento, 'diariaCentavos' | 'pagamento'>,
  encerrada: boolean,
): boolean => (diaria.diariaCentavos ?? 0) > 0 && (encerrada || foiAoBanco(diaria))

/** O dia do extrato, senão o que o banco disse, senão o de quem deu a baixa. */
function diaEmQueSaiu(
  { pagoEm, data }: Pick<DiariaDeEvento, 'pagoEm' | 'data'>,
  remessa: RemessaDeEvento | undefined,
  etiqueta: string,
): Dia {
  const dias = [remessa?.noExtrato?.[etiqueta]?.em, remessa?.conciliacao?.[etiqueta]?.dataRealISO]
  return dias.find(ehDiaIso) ?? (pagoEm ? diaNoFuso(pagoEm) : (remessa?.data ?? data))
}

function diariaComoDespesa(diaria: DiariaDeEvento, remessa: RemessaDeEvento | undefined, hoje: Dia): Despesa {
  const { id, data, prestadorNome, localNome } = diaria
  const valorCentavos = remessa ? valorPagoDaDiaria(remessa, diaria) : (diaria.diariaCentavos ?? 0)
  const etiqueta = (remessa && etiquetaDaDiaria(remessa, id)) ?? ''
  const despesa: Despesa = {
    id,
    valorCentavos,
    status: 'Pendente',
    origem: ORIGEM_DOS_EVENTOS,
    categoriaId: CATEGORIAS_DA_PONTE.salario,
    fornecedorNome: prestadorNome,
    descricao: [`Diária de ${diaEMes(data)}`, localNome].filter(Boolean).join(', '),
    dataCompetencia: data,
    dataVencimento: remessa?.data ?? hoje,
    ...(etiqueta && { referencia: etiqueta }),
  }
  if (diaria.pagamento !== 'pago') return despesa
  const [conciliacao, doBanco] = [remessa?.noExtrato?.[etiqueta], remessa?.conciliacao?.[etiqueta]]
  const em = diaEmQueSaiu(diaria, remessa, etiqueta)
  return {
    ...despesa,
    status: 'Pago',
    dataVencimento: remessa?.data ?? em,
    dataPagamento: em,
    valorPagoCentavos: valorCentavos,
    pagamentos: [{ em, valorCentavos, contaBancariaId: conciliacao?.contaId ?? remessa?.contaBancariaId ?? null }],
    ...(conciliacao && { conciliacao }),
    ...(doBanco?.situacao === 'pago' && { pagaPeloRetorno: true }),
  }
}

/**
 * O dinheiro das noites com a forma das faturas e das contas a pagar, para entrar nas somas do financeiro: nunca se guarda, e o
 * id é o do registro de origem.
 */
export function titulosDosEventos(registros: RegistrosDosEventos, hoje: Dia): TitulosDosEventos {
  const { empresas, soEstasEmpresas, empresaEmissoraId } = registros
  const remessas = mapaPorId(registros.remessas)
  const encerradas = new Set(registros.noites.filter(noiteSeCobra).map(({ id }) => id))
  const porCnpj = new Map(empresas.map(({ id, cnpj }) => [limparDocumento(cnpj), id]))
  const emissora = empresaQueEmite({ empresaId: empresaEmissoraId }, empresas)?.id ?? empresaEmissoraId
  const conhecidas = new Set(empresas.map(({ id }) => id))
  const aoAlcance = ({ empresaId }: Fatura | Despesa) => !soEstasEmpresas || !empresaId || conhecidas.has(empresaId)
  return {
    faturas: registros.faturas.map(faturaDeEventoComoFatura).filter(faturaEmitidaOuPaga).filter(aoAlcance),
    despesas: registros.diarias
      .filter(um => contaNosLivros(um, encerradas.has(um.eventoId)))
      .map(diaria => {
        const remessa = foiAoBanco(diaria) ? remessas.get(diaria.remessaId ?? '') : undefined
        const cnpj = remessa?.cnpjPagador
        // A pagadora que a pessoa não alcança também não está nas empresas que ela leu.
        const empresaId = (cnpj && (porCnpj.get(cnpj) ?? (soEstasEmpresas && cnpj))) || emissora
        return { ...diariaComoDespesa(diaria, remessa, hoje), ...(empresaId && { empresaId }) }
      })
      .filter(aoAlcance),
  }
}
