/*
 * Turns an action and the answers in the form into the request that is recorded for an asset.
 * DESTINOS_DA_ACAO sets the possible destinations, from which formularioDaFicha takes the starting
 * one; errosDaAcao checks the answers and pedidoDeEvento builds the result. The builder does not
 * validate, so the errors must be checked before it is called. Nothing here reads or writes data.
 */
import type { Dia } from '@/data/calendario/dias'
import type { Alvo } from '../../bens/acoes'
import type { DadosDoEvento } from '../../bens/montarEvento'
import { lugarAlmoxarifado } from '../../bens/vocabulario'
import type { AssinaturaColhida } from '../../comprovar/CapturaDeAssinatura'
import type { ResultadoDoPasso } from '../../comprovar/decisaoDoRosto'
import type { IdaAAssistencia } from '../../consertar/gravarOrdens'
import type { Ativo, LugarDoBem, TipoDePosse } from '../../tipos'
import { ACOES_DA_FICHA, type AcaoDaFicha } from './acoesDaFicha'

/** O que a janela entrega para se registrar na vida do bem. */
export interface PedidoDeEvento extends DadosDoEvento {
  /** Não ficam no evento: vão para o termo e para a ordem da assistência. */
  passoDoRosto?: ResultadoDoPasso
  /**
   * Present only when the asset goes to a workshop; waiting for repair in the storeroom creates no
   * order.
   */
  ordemServico?: IdaAAssistencia
}

export interface FormularioDaFicha {
  /**
   * Empty both for a return to where the asset left from and for actions that move nothing, such
   * as 'contagem'. Either way the request has a null destino.
   */
  destinoTipo: TipoDePosse | ''
  pessoaId: string
  postoId: string
  /** O nome escrito da assistência. */
  terceiro: string
  condicao: string
  motivo: string
  observacao: string
  /**
   * In whole cents. Zero means not informed, and the value is then left out of the request.
   */
  valorCentavos: number
  retroativo: boolean
  telefone: string
  defeito: string
  prazo: Dia | ''
  orcamentoCentavos: number
  numeroFornecedor: string
  assinatura: AssinaturaColhida | null
  /**
   * Proof tied to one person, so whoever changes pessoaId must also reset this and assinatura.
   */
  passo: ResultadoDoPasso | null
  /** Quem recebe já tem onde assinar. */
  assinando: boolean
}

type Destinos = Partial<Record<TipoDePosse | '', string>>

/** A primeira é a que se oferece. O vazio é de onde ele veio. */
const DESTINOS_DA_ACAO: Readonly<Partial<Record<AcaoDaFicha, Destinos>>> = {
  entrega: { pessoa: 'Uma pessoa' },
  devolucao: { almoxarifado: 'Almoxarifado', posto: 'Um posto' },
  transferencia: { posto: 'Um posto', almoxarifado: 'Almoxarifado' },
  'manutencao-envio': { terceiro: 'Uma assistência', almoxarifado: 'Almoxarifado' },
  'manutencao-retorno': { '': 'De onde saiu', almoxarifado: 'Almoxarifado', posto: 'Um posto' },
  encontrado: { almoxarifado: 'Almoxarifado', posto: 'Um posto' },
  reativacao: { almoxarifado: 'Almoxarifado', posto: 'Um posto' },
}

/** Para onde a ação pode levar o bem. Não volta do conserto a quem já saiu, nem a um posto fechado. */
export function destinosDaAcao(acao: AcaoDaFicha, voltaAOndeSaiu: boolean): Destinos {
  // Takes the empty key apart from the rest, so it can be dropped without touching the shared
  // table. An action with no entry, such as 'baixa', gives an empty object.
  const { '': deOndeSaiu, ...outros } = DESTINOS_DA_ACAO[acao] ?? {}
  // The empty key goes back in front because the form starts with the first one. For
  // 'manutencao-retorno', true starts at '' and false at 'almoxarifado'.
  return deOndeSaiu && voltaAOndeSaiu ? { '': deOndeSaiu, ...outros } : outros
}

export const formularioDaFicha = (acao: AcaoDaFicha, voltaAOndeSaiu = true): FormularioDaFicha => ({
  destinoTipo: (Object.keys(destinosDaAcao(acao, voltaAOndeSaiu))[0] ?? '') as TipoDePosse | '',
  pessoaId: '',
  postoId: '',
  terceiro: '',
  condicao: 'bom',
  motivo: '',
  observacao: '',
  valorCentavos: 0,
  retroativo: false,
  telefone: '',
  defeito: '',
  prazo: '',
  orcamentoCentavos: 0,
  numeroFornecedor: '',
  assinatura: null,
  passo: null,
  assinando: false,
})

/** Quem devolve, quem conserta e quem faz a preventiva dizem como o bem ficou. */
export const pedeACondicao = (acao: AcaoDaFicha): boolean =>
  acao === 'devolucao' || acao === 'manutencao-retorno' || acao === 'preventiva'

/** Uma linha para cada conferência, na ordem em que se dizem. */
export function errosDaAcao(acao: AcaoDaFicha, { posseTipo, posseId, posseNome }: Ativo, form: FormularioDaFicha) {
  // Each field ends up with a message or a falsy value. Rules that do not apply to the action give
  // false, so errors of hidden fields cannot block the form.
  const { destinoTipo, pessoaId, postoId, motivo } = form
  const noPosto = destinoTipo === 'posto'
  return {
    pessoaId:
      acao === 'entrega' &&
      ((!pessoaId && 'Escolha quem recebe.') ||
        (posseTipo === 'pessoa' && posseId === pessoaId && `Já está com ${posseNome || 'esta pessoa'}.`)),
    postoId:
      noPosto &&
      ((!postoId && 'Escolha o posto.') ||
        (acao === 'transferencia' && posseTipo === 'posto' && posseId === postoId && 'Já está neste posto.')),
    destinoTipo:
      acao === 'transferencia' &&
      destinoTipo === 'almoxarifado' &&
      posseTipo === 'almoxarifado' &&
      'Já está no almoxarifado.',
    motivo: acao === 'baixa' && !motivo && 'Escolha o motivo da baixa.',
  }
}

interface QuemRecebe {
  pessoa: Alvo | null
  posto: Alvo | null
}

/**
 * The names are copied into the destination beside the ids. Null covers both an empty destinoTipo
 * and a person or post that was not found.
 */
function destinoDe(form: FormularioDaFicha, { pessoa, posto }: QuemRecebe): LugarDoBem | null {
  switch (form.destinoTipo) {
    case 'pessoa':
      return pessoa && { tipo: 'pessoa', id: pessoa.id, nome: pessoa.nome }
    case 'posto':
      return posto && { tipo: 'posto', id: posto.id, nome: posto.nome }
    case 'terceiro':
      // A workshop is known only by its typed name, so there is no id to store, and a blank name
      // gets a generic one.
      return { tipo: 'terceiro', id: null, nome: form.terceiro.trim() || 'Terceiro' }
    case 'almoxarifado':
      return lugarAlmoxarifado
    default:
      return null
  }
}

export function pedidoDeEvento(acao: AcaoDaFicha, form: FormularioDaFicha, quem: QuemRecebe): PedidoDeEvento {
  const { condicao, observacao, valorCentavos, retroativo, assinatura, passo } = form
  const destino = destinoDe(form, quem)
  // A blank observation becomes null, except for 'encontrado': being recorded as a
  // 'transferencia', it would otherwise look like an ordinary move.
  const anotado = observacao.trim() || (acao === 'encontrado' && 'Foi encontrado.') || null
  const entrega = acao === 'entrega'
  // Optional parts are spread in, so when they do not apply the key is absent rather than false or
  // undefined. For 'extravio' and 'preventiva' the motive is the action itself, since both are
  // recorded as 'ocorrencia' and the title tells them apart by it. The drawing and
  // assinadoPeloRosto exclude each other, with the drawing first.
  return {
    tipo: ACOES_DA_FICHA[acao].tipo,
    destino,
    condicaoDepois: pedeACondicao(acao) ? condicao : null,
    motivo: acao === 'extravio' || acao === 'preventiva' ? acao : form.motivo || null,
    observacao: anotado,
    ...(valorCentavos > 0 && { valorCentavos }),
    ...(retroativo && { retroativo }),
    ...(entrega && assinatura && { assinaturaDataUrl: assinatura.dataUrl }),
    ...(entrega && !assinatura && passo?.confirmacao?.resultado === 'confere' && { assinadoPeloRosto: true }),
    ...(passo && { passoDoRosto: passo }),
    ...(acao === 'manutencao-envio' &&
      destino?.tipo === 'terceiro' && {
        ordemServico: {
          fornecedor: destino.nome,
          telefone: form.telefone.trim(),
          defeito: form.defeito.trim() || (anotado ?? ''),
          prazo: form.prazo || null,
          orcamentoCentavos: form.orcamentoCentavos,
          numeroFornecedor: form.numeroFornecedor.trim(),
        },
      }),
  }
}
