/*
 * Builds the list of a company's people with their standing towards the eSocial admission. The
 * hook reads records and events, runs the admission check on each record, and groups the events by
 * person. estadoDe then turns each person's check, events and owed events into a group, a label
 * and a tone. Last, the hook tightens `pronto` and derives `jaNoGoverno` from the same data.
 */
import { onde } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import { idsDoEmpregador } from '@/cadastro/empresas/mesmoEmpregador'
import { estaAtivaEm } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { useCollection } from '@/data/leituras/ganchos'
import { compararTexto } from '@/data/texto/basico'
import type { Tom } from '@/data/ui/avisos/Selo'
import { ehDeContratoAnterior } from '../../admissao/contrato'
import type { Central } from '../../central/useCentral'
import { COLECOES_DO_ESOCIAL } from '../../eventos/colecoes'
import type { EventoPorGerar } from '../../porGerar'
import { situacoesDoEvento } from '../../vocabulario'
import { usePendenciasDaAdmissao } from '../usePendenciasDaAdmissao'
import { aceitos, admissaoViva, doAmbiente, type EventoDaPessoa, matriculaDoEvento, ultimaVersao } from '../vinculo'

type Conferida = ReturnType<ReturnType<typeof usePendenciasDaAdmissao>['conferir']> & { ficha: Funcionario }

export type GrupoDePessoas = 'faltando' | 'prontas' | 'enviadas' | 'fora'

/**
 * The first matching rule wins, so the order carries meaning: a cancelled hiring beats everything,
 * a live admission beats a pending attempt, and the manual mark is looked at only after the
 * events.
 */
function estadoDe(
  { ficha, enq, pronto }: Conferida,
  eventos: EventoDaPessoa[],
  porGerar: readonly EventoPorGerar[],
): [GrupoDePessoas, string, Tom] {
  // An S-2200 without recibo is an attempt not yet accepted. It decides the label only when there
  // is no live admission.
  const admissao = ultimaVersao(eventos.filter(({ codigo, recibo }) => codigo === 'S-2200' && !recibo))
  if (ficha.contratacaoCancelada) return ['fora', 'Contratação cancelada', 'neutro']
  if (admissaoViva(eventos))
    return estaAtivaEm(ficha) ? ['enviadas', 'Admitida', 'ok'] : ['enviadas', 'Saiu, e o governo não sabe', 'atencao']
  if (admissao) {
    const { rotulo, tom } = situacoesDoEvento[admissao.situacao]
    return ['enviadas', `Admissão: ${rotulo.toLowerCase()}`, tom]
  }
  // Exits from earlier contracts are skipped; otherwise a readmitted person would show as
  // dismissed.
  const saiu = aceitos(eventos, 'S-2299').some(saida => !ehDeContratoAnterior(ficha, matriculaDoEvento(saida)))
  // Two ways of having left: the record says so, or an exit of the current contract was accepted
  // while the record is still open.
  if (!estaAtivaEm(ficha) || saiu)
    // Quem saiu sem nunca ter sido declarado ainda o tem de ser.
    return porGerar.some(({ codigo }) => codigo === 'S-2200')
      ? ['faltando', 'Falta dado', 'atencao']
      : ['fora', 'Desligada', 'neutro']
  if (enq.evento !== 'S-2200') return ['fora', 'Não tem admissão', 'neutro']
  if (ficha.esocial?.admissaoNoGoverno) return ['enviadas', 'Já no governo', 'ok']
  return pronto ? ['prontas', 'Pronta para enviar', 'info'] : ['faltando', 'Falta dado', 'atencao']
}

export function usePessoasDaEmpresa({ empresa, empresas, ambiente, porGerar }: Central) {
  // Records come from this company alone, whereas events come from all ids of the same employer,
  // so an admission made under another of those ids is still found.
  const fichas = useCollection('funcionarios', onde('empresaId', '==', empresa.id))
  const doEmpregador = onde('empresaId', 'in', idsDoEmpregador(empresas, empresa.id))
  const doVinculo = onde('codigo', 'in', ['S-2200', 'S-2298', 'S-2299'])
  const eventos = useCollection<EventoDaPessoa>(COLECOES_DO_ESOCIAL.eventos, doEmpregador, doVinculo)
  const { conferir, carregando, erro } = usePendenciasDaAdmissao(empresa, ambiente)
  // Kept apart from the memo below so that new events do not repeat the check and the sort. `map`
  // creates a new array, so sorting leaves fichas.data untouched.
  const conferidas = useMemo(
    () =>
      fichas.data
        .map(ficha => ({ ficha, ...conferir(ficha) }))
        .sort((a, b) => compararTexto(a.ficha.nome, b.ficha.nome)),
    [fichas.data, conferir],
  )
  const pessoas = useMemo(() => {
    const porPessoa = agruparPor(doAmbiente(eventos.data, ambiente), ({ referencia }) => referencia?.funcionarioId)
    const porGerarDe = agruparPor(porGerar, ({ funcionarioId }) => funcionarioId ?? undefined)
    return conferidas.map(conferida => {
      // This is the raw result of the check, and estadoDe uses it as such. The returned `pronto`
      // is stricter: the person must be active and, in 'producao', not marked as already in the
      // government. In other ambientes a marked person can still be ready.
      const { ficha, pronto } = conferida
      const dela = porPessoa.get(ficha.id) ?? []
      const devidos = porGerarDe.get(ficha.id) ?? []
      const [grupo, rotulo, tom] = estadoDe(conferida, dela, devidos)
      // The mark gives jaNoGoverno in any ambiente; a live admission gives it only when the
      // ambiente is 'producao'.
      const marcada = !!ficha.esocial?.admissaoNoGoverno
      return {
        ...conferida,
        porGerar: devidos,
        grupo,
        rotulo,
        tom,
        pronto: pronto && estaAtivaEm(ficha) && !(marcada && ambiente === 'producao'),
        jaNoGoverno: marcada || (ambiente === 'producao' && !!admissaoViva(dela)),
      }
    })
  }, [conferidas, eventos.data, ambiente, porGerar])
  // Loading lasts until all three sources are done, and of several errors the first in the order
  // records, events, check is shown.
  return {
    pessoas,
    carregando: carregando || fichas.carregando || eventos.carregando,
    erro: fichas.erro ?? eventos.erro ?? erro,
  }
}

export type PessoaDaLista = ReturnType<typeof usePessoasDaEmpresa>['pessoas'][number]
