/*
 * Gathers in one hook the data, names and address changes that the tabs consume through the
 * Central type. The address supplies the month and the start of the window, the session supplies
 * the company, and from these come the invoices and contracts to show. Trash and company are
 * applied here, before anything is returned, so tabs receive faturas already narrowed, while
 * clientes comes whole.
 */
import { useMemo, useState } from 'react'
import { ehMes, mesAnterior } from '@/data/calendario/dias'
import { useHoje } from '@/data/calendario/useHoje'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { juntarLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { useParametrosDaUrl } from '@/data/ui/parametrosDaUrl'
import { lancamentoNaLixeira } from '@/financeiro/lixeira/exclusaoDoLancamento'
import { useAuth } from '@/sessao/contexto'
import { useEmpresa } from '@/sessao/empresa'
import { atorPode } from '@/sessao/permissoes/ator'
import { useAcompanhamentos } from '../cobrar/acompanhamento'
import { cuidaDoFaturamento } from '../direitos'
import { mesDaJanela, textoDaJanelaDasFaturas } from '../fatura/janelaDasFaturas'
import { useFaturasDaJanela } from '../fatura/useFaturasDaJanela'
import { useControlesDoFaturamento } from '../fechamento/useControlesDoFaturamento'
import { recortarCentralPorEmpresa } from './recortarCentralPorEmpresa'

/** O que as três abas dividem, já no recorte da empresa escolhida. */
export function useCentral() {
  const [parametros, trocarParametros] = useParametrosDaUrl()
  const hoje = useHoje()
  const mes = parametros.get('mes')
  // A missing or malformed month falls back to the one before today's: on 2026-03-10 the slice
  // gives 2026-03 and the result is 2026-02.
  const competencia = ehMes(mes) ? mes : mesAnterior(hoje.slice(0, 7))
  const { empresaSelecionada: empresaId, empresasVisiveis: empresas } = useEmpresa()
  // Starts false, so the first reading is limited by desde; carregarTudo turns it on and nothing
  // here turns it off again.
  const [inteira, setInteira] = useState(false)
  const desde = mesDaJanela(hoje, competencia, parametros.get('de') ?? undefined)
  const janela = useFaturasDaJanela(desde, inteira)
  const contratos = useCollection('contratos')
  const clientes = useCollection('clientes')
  const { data: contratantes } = useCollection('eventos_clientes')
  const { ator } = useAuth()
  const { combinados, ...dosCombinados } = useAcompanhamentos()
  const controles = useControlesDoFaturamento()

  // Trashed entries leave before the company cut, so recortarCentralPorEmpresa does not see them.
  const recorte = useMemo(() => {
    const faturas = janela.faturas.filter(fatura => !lancamentoNaLixeira(fatura))
    return recortarCentralPorEmpresa({ empresaId, competencia, contratos: contratos.data, faturas })
  }, [empresaId, competencia, contratos.data, janela.faturas])
  // Names are looked up among clients first and then among eventos_clientes, so a client wins when
  // both hold the id. The empty default lets callers pass an undefined id and get undefined back
  // instead of an error.
  const cadastro = useMemo(() => {
    const clientesPorId = mapaPorId(clientes.data)
    const contratantesPorId = mapaPorId(contratantes)
    const contratosPorId = mapaPorId(contratos.data)
    const empresasPorId = mapaPorId(empresas)
    const nomes = {
      cliente: (id = '') => (clientesPorId.get(id) ?? contratantesPorId.get(id))?.nome,
      contrato: (id = '') => contratosPorId.get(id)?.numero,
      empresa: (id = '') => empresasPorId.get(id)?.nome,
    }
    return { clientesPorId, contratosPorId, nomes }
  }, [clientes.data, contratantes, contratos.data, empresas])

  /** Um valor vazio tira o parâmetro do endereço. */
  const mudarNoEndereco = (mudanca: Record<string, string>) =>
    trocarParametros(
      atuais => Object.fromEntries(Object.entries({ ...Object.fromEntries(atuais), ...mudanca }).filter(([, v]) => v)),
      { replace: true },
    )

  return {
    hoje,
    competencia,
    empresaId,
    faturas: recorte.faturas,
    contratos: recorte.contratos,
    clientes: clientes.data,
    ...cadastro,
    controles,
    combinados,
    podeEditar: !!ator && cuidaDoFaturamento(ator) && atorPode(ator, 'editar'),
    ...juntarLeituras(janela, contratos, clientes, dosCombinados),
    avisoDaJanela: janela.fora === undefined ? '' : textoDaJanelaDasFaturas(desde, janela.faturas.length, janela.fora),
    carregarTudo: () => setInteira(true),
    parametros,
    trocarParametros,
    mudarNoEndereco,
    // Merges with the current parameters, so the month and filters survive opening an invoice. An
    // empty string drops the parameter, and replace avoids adding a history entry.
    abrirFatura: (fatura: string) => mudarNoEndereco({ fatura }),
  }
}

export type Central = ReturnType<typeof useCentral>
export type PropsDaAba = { central: Central }
