/*
 * Works out what a client already has on the first day of a new contract, so that nothing is
 * charged twice unnoticed. Endings are grouped by contract, and one test of being in force on that
 * day serves both the list of contracts still charged and the warning about contracts that moved
 * to another client. The list of those in force then goes to avisoDosOutrosContratos, which words
 * it. Nothing here changes the data it receives.
 */
import type { Cliente } from '@/cadastro/tipos'
import type { Dia } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { emLista, normalizarTexto } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { contratoDoPosto } from '@/escalas/lotar/contratoDoPosto'
import type { Posto } from '@/escalas/tipos'
import { clientesQueTeve, contratoNoMes } from '@/faturamento/contratos/contratoNoMes'
import { acabaAntes, type EncerramentoDeContrato } from '@/faturamento/contratos/contratoSituacao'
import { podeContinuarNoPosto } from '@/faturamento/contratos/postosQueContinuam'
import { valorReajustadoDoMes } from '@/faturamento/contratos/valorDoMes'
import type { Contrato } from '@/faturamento/tipos'

/**
 * oQueOClienteJaTem does not filter by client, so its lists must already be narrowed to one;
 * avisosDosQuePassaram, on the contrary, finds nothing unless other clients' contracts are in the
 * list.
 */
export interface DoCliente {
  contratos: readonly Contrato[]
  encerramentos: readonly EncerramentoDeContrato[]
  postos: readonly Posto[]
}

/** O contrato que o posto já tem, do mesmo cliente: aquele de que vêm os termos do que lá continua. */
export const contratoQueOPostoTinha = (posto: Posto, contratos: readonly Contrato[]): Contrato | undefined =>
  contratoDoPosto(
    contratos.filter(({ clienteId }) => clienteId === posto.clienteId),
    () => true,
  )(posto)

/**
 * Days are ISO strings, so plain comparison follows the calendar, and a missing start becomes '',
 * which comes before any day. A contract marked as closed is ruled out by acabaAntes, not by the
 * status check.
 */
const vigora = (contrato: Contrato, encerramentos: readonly EncerramentoDeContrato[], dia: Dia): boolean =>
  contratoNoMes(contrato, dia).status !== 'Suspenso' &&
  (contrato.vigenciaInicio ?? '') <= dia &&
  !acabaAntes(contrato, encerramentos, dia)

/** Os contratos que este cliente já teve, e que outro tem agora: uma proposta de antes cobrá-los-ia aos dois. */
export function avisosDosQuePassaram(
  clienteId: string,
  { contratos, encerramentos }: Omit<DoCliente, 'postos'>,
  clientes: readonly Pick<Cliente, 'id' | 'nome'>[],
  inicio: Dia,
): string[] {
  const encerramentosDe = agruparPor(encerramentos, ({ contratoId }) => contratoId)
  return contratos
    .filter(um => um.clienteId !== clienteId && clientesQueTeve(um).includes(clienteId))
    .filter(um => vigora(um, encerramentosDe.get(um.id) ?? [], inicio))
    .map(um => {
      const nome = clientes.find(({ id }) => id === um.clienteId)?.nome ?? 'outro cliente'
      return `O ${um.numero}, que era deste cliente, passou a ${nome}: se o serviço é o mesmo, será cobrado dos dois.`
    })
}

/** Com quantos contratos a frase ainda se lê. */
const MAXIMO_DE_CONTRATOS = 3

/** O que o cliente já tem no primeiro dia do contrato novo: os outros contratos em vigor, e o posto de mesmo nome. */
export function oQueOClienteJaTem({ contratos, encerramentos, postos }: DoCliente, inicio: Dia, nomeDoPosto: string) {
  const encerramentosDe = agruparPor(encerramentos, ({ contratoId }) => contratoId)
  const acabou = (contrato: Contrato) => acabaAntes(contrato, encerramentosDe.get(contrato.id) ?? [], inicio)
  const emVigor = contratos.filter(contrato => vigora(contrato, encerramentosDe.get(contrato.id) ?? [], inicio))
  const contratoDe = mapaPorId(contratos)
  // Having ended is asked here, not whether it is in force: a suspended contract, or one yet to
  // start, is not charged but still holds its post. A post whose contract is absent from the list
  // counts as free.
  const livre = ({ contratoId }: Posto) => {
    const contrato = contratoDe.get(contratoId ?? '')
    return !contrato || acabou(contrato)
  }
  const nome = normalizarTexto(nomeDoPosto).trim()
  const deMesmoNome = postos.filter(
    posto => normalizarTexto(posto.nome).trim() === nome && podeContinuarNoPosto(posto, encerramentos, inicio),
  )
  // With several posts of that name a free one wins. Otherwise the first is still returned, with
  // continuaNele false, so the caller can tell a taken post from no post at all.
  const posto = deMesmoNome.find(livre) ?? deMesmoNome[0]
  return { emVigor, posto, continuaNele: !!posto && livre(posto) }
}

/** Vazio, sem nenhum outro contrato. */
export function avisoDosOutrosContratos(emVigor: readonly Contrato[], inicio: Dia): string {
  if (!emVigor.length) return ''
  const ditos = emVigor.slice(0, MAXIMO_DE_CONTRATOS).map(contrato => {
    // The value is that of the starting month: '2027-01-01' gives '2027-01'.
    const { valorCentavos } = valorReajustadoDoMes(contrato, inicio.slice(0, 7))
    return `o ${contrato.numero}${valorCentavos ? `, de ${formatarCentavos(valorCentavos)} por mês` : ''}`
  })
  // Five contracts give three names and a resto of 2, said as "mais 2"; up to three give 0 and no
  // such ending.
  const resto = emVigor.length - ditos.length
  const todos = emLista([...ditos, ...(resto ? [`mais ${resto}`] : [])])
  return emVigor.length > 1
    ? `Este cliente já tem ${todos}: todos serão cobrados, com este. Se este substitui algum, encerre-o.`
    : `Este cliente já tem ${todos}: os dois serão cobrados. Se este o substitui, encerre aquele.`
}
