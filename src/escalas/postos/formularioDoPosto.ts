/*
 * Converts a stored post and its risk into form fields and back, and validates them before saving.
 * abrirPosto fills every gap with a default, so the form can work without missing values;
 * postoParaGravar and riscoParaGravar undo that on the way out. Risk is handled apart from the
 * post, because changing it may archive the previous version. To decide that, the risk functions
 * compare three states: the form now, the form as opened and the record as stored at present.
 */
import { excecaoComClausula } from '@/beneficios/politica/ausencias'
import type { ExcecaoDeAusencia } from '@/beneficios/tipos'
import { POSTO_ATIVO, POSTO_INATIVO, postoAtivo } from '@/cadastro/organizacao/situacaoDoPosto'
import type { Dia } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { ufValida } from '@/data/endereco/ufs'
import type { ErrosPorCampo } from '@/data/ui/formulario/errosPorCampo'
import { ENDERECO_VAZIO, normalizarEnderecoDoPosto } from '../cerca/enderecoDoPosto'
import type { EnderecoDoPosto, Posto, RiscoDoPosto, ValoresDoRisco } from '../tipos'
import { pagaAdicional } from './laudos'
import { arquivarRiscoDoPosto } from './riscoDoPosto'
import { mudaOQueSePagava } from './versoesDoRisco'

/**
 * Stored data may hold something other than a list here; it then opens as empty instead of
 * breaking the filters used when saving.
 */
const lista = <T>(valor: T[] | undefined): T[] => (Array.isArray(valor) ? valor : [])

/**
 * Also applied to the stored risk when saving, so that both sides of a comparison have the same
 * shape and a missing field equals a blank one. The starting date opens blank, even if the stored
 * risk has one, because it only concerns a new version.
 */
function riscoNoFormulario(risco: Partial<ValoresDoRisco> | null | undefined) {
  const laudo = risco?.laudo
  return {
    insalubridadePct: String(risco?.insalubridadePct ?? 0),
    adicionalPericulosidade: risco?.adicionalPericulosidade === true,
    laudoNumero: laudo?.numero ?? '',
    laudoResponsavel: laudo?.responsavel ?? '',
    laudoEmitidoEm: laudo?.emitidoEm ?? '',
    laudoValidoAte: laudo?.validoAte ?? '',
    laudoAgentes: laudo?.agentes ?? '',
    riscoVigenteDe: '',
  }
}

/** A cidade que é a do endereço abre em branco: assim muda com ele. */
function lugarEscolhido({ uf = '', municipio = '' }: EnderecoDoPosto, posto: Partial<Posto> | null) {
  const lugar = { uf: posto?.uf ?? '', municipio: posto?.municipio ?? '' }
  // The blank is filled in again by lugarDoPosto, so nothing is lost on saving.
  return lugar.uf === ufValida(uf) && lugar.municipio === municipio ? { uf: '', municipio: '' } : lugar
}

/**
 * With null it gives the blank form of a new post.
 */
export function abrirPosto(posto: Partial<Posto> | null, risco?: RiscoDoPosto | null) {
  const desconto = posto?.descontoDoDiaPeloContrato
  const endereco = normalizarEnderecoDoPosto(posto?.endereco) ?? ENDERECO_VAZIO
  return {
    nome: posto?.nome ?? '',
    clienteId: posto?.clienteId ?? '',
    contratoId: posto?.contratoId ?? '',
    status: (postoAtivo(posto ?? {}) ? POSTO_ATIVO : POSTO_INATIVO) as string,
    geo: posto?.geo ?? null,
    regimeEscala: (posto?.regimeEscala === 'escala' ? 'escala' : 'aberto') as 'escala' | 'aberto',
    convencoes: posto?.convencoes ?? {},
    ...lugarEscolhido(endereco, posto),
    endereco,
    fechaNoFeriado: posto?.fechaNoFeriado === true,
    refeitorioDoTomador: posto?.refeitorioDoTomador === true,
    valeMesmoComRefeitorio: posto?.valeMesmoComRefeitorio === true,
    valeAcimaDaConvencao: lista(posto?.valeAcimaDaConvencao),
    perfisDeBeneficio: lista(posto?.perfisDeBeneficio),
    // A regra que não vale, mas cita uma cláusula, aparece para ser corrigida.
    descontoDoDiaPeloContrato: (excecaoComClausula(desconto) ??
      (desconto?.clausula ? desconto : null)) as ExcecaoDeAusencia | null,
    ...riscoNoFormulario(risco),
  }
}

/**
 * Derived from abrirPosto, so a field added there reaches the form's type by itself.
 */
export type FormularioDoPosto = ReturnType<typeof abrirPosto>

export interface PropsDaSecao {
  form: FormularioDoPosto
  erros: ErrosDoPosto
  mudar: (mudanca: Partial<FormularioDoPosto>) => void
}

/** Onde se trabalha: o que ficou em branco vem do endereço, menos a cidade quando se escolheu outro estado. */
export function lugarDoPosto({ endereco, ...lugar }: Pick<FormularioDoPosto, 'uf' | 'municipio' | 'endereco'>) {
  // With an address in Campinas, SP, blank fields give SP and Campinas. Typing "rj" and no city
  // gives RJ and an empty city, since Campinas would not belong to that state.
  const ufDoEndereco = ufValida(endereco.uf)
  const uf = lugar.uf.trim().toUpperCase() || ufDoEndereco
  return { uf, municipio: lugar.municipio.trim() || (uf === ufDoEndereco ? endereco.municipio.trim() : '') }
}

function enderecoParaGravar({ endereco }: FormularioDoPosto) {
  const aparado = normalizarEnderecoDoPosto(endereco)!
  // `origem` alone does not make an address: if no other field is filled, null is stored.
  return Object.entries(aparado).some(([campo, texto]) => campo !== 'origem' && texto) ? aparado : null
}

/** Sem `daFolha`, o que mexe em folha e em vales fica como está guardado. */
export const postoParaGravar = (form: FormularioDoPosto, daFolha: boolean) => ({
  nome: form.nome.trim(),
  clienteId: form.clienteId,
  status: form.status,
  geo: form.geo,
  contratoId: form.contratoId || null,
  regimeEscala: form.regimeEscala,
  convencoes: form.convencoes,
  uf: lugarDoPosto(form).uf || null,
  municipio: lugarDoPosto(form).municipio || null,
  endereco: enderecoParaGravar(form),
  ...(daFolha && {
    fechaNoFeriado: form.fechaNoFeriado,
    refeitorioDoTomador: form.refeitorioDoTomador,
    valeMesmoComRefeitorio: form.refeitorioDoTomador && form.valeMesmoComRefeitorio,
    valeAcimaDaConvencao: form.valeAcimaDaConvencao.filter(({ valorCentavos }) => valorCentavos > 0),
    perfisDeBeneficio: form.perfisDeBeneficio.filter(({ perfilId }) => perfilId?.trim()),
    descontoDoDiaPeloContrato: excecaoComClausula(form.descontoDoDiaPeloContrato),
  }),
})

/**
 * Accepts a decimal comma: "12,5" becomes 12.5. Text that is not a number, and negative values,
 * become 0.
 */
const valoresDoRisco = (form: ReturnType<typeof riscoNoFormulario>): ValoresDoRisco => ({
  insalubridadePct: Math.max(0, Number(form.insalubridadePct.replace(',', '.')) || 0),
  adicionalPericulosidade: form.adicionalPericulosidade,
  laudo: {
    numero: form.laudoNumero.trim(),
    responsavel: form.laudoResponsavel.trim(),
    agentes: form.laudoAgentes.trim(),
    emitidoEm: form.laudoEmitidoEm,
    validoAte: form.laudoValidoAte,
  },
})

/**
 * `aoAbrir` must remain the form exactly as it was opened: what the user touched is found by
 * comparing against it, not against the stored record.
 */
export interface PostoEmEdicao {
  form: FormularioDoPosto
  aoAbrir: FormularioDoPosto
  /** Como está guardado agora. */
  risco: RiscoDoPosto | null | undefined
}

/** Só o que se mexeu, sobre o que está guardado: outra pessoa pode ter gravado com a janela aberta. */
function riscoEditado({ form, aoAbrir, risco }: PostoEmEdicao): ValoresDoRisco {
  const guardado = riscoNoFormulario(risco)
  // Suppose the form opened with 20, somebody else has since saved 40, and this user changed only
  // the report number: the result keeps 40 and takes the new number. The fields compared are text
  // or booleans, so strict inequality is enough.
  const mexidos = (Object.keys(guardado) as (keyof typeof guardado)[]).filter(campo => form[campo] !== aoAbrir[campo])
  return valoresDoRisco({ ...guardado, ...Object.fromEntries(mexidos.map(campo => [campo, form[campo]])) })
}

/** Mudou o que se paga, ou o laudo é outro. Completar ou corrigir os dados do mesmo laudo não abre versão. */
export function abreVersaoDoRisco(edicao: PostoEmEdicao): boolean {
  const novo = riscoEditado(edicao)
  // The stored risk takes the same round trip through the form as the new one, so that differences
  // of format, such as a missing percentage against 0, do not pass for a change.
  const antigo = valoresDoRisco(riscoNoFormulario(edicao.risco))
  // Filling in a number where there was none completes the same report; only replacing an existing
  // number makes it another one.
  const outroLaudo = !!antigo.laudo.numero && novo.laudo.numero !== antigo.laudo.numero
  // A different report opens a version by itself only if the old risk paid an allowance.
  return mudaOQueSePagava({ ...edicao.risco, ...antigo }, novo) || (pagaAdicional(antigo) && outroLaudo)
}

export function riscoParaGravar(edicao: PostoEmEdicao, hoje: Dia) {
  const valores = riscoEditado(edicao)
  // A new version starts on the day chosen, or today if left blank. Otherwise only the values are
  // returned, with no starting date, and nothing is archived.
  return abreVersaoDoRisco(edicao)
    ? arquivarRiscoDoPosto(edicao.risco, valores, edicao.form.riscoVigenteDe || hoje)
    : valores
}

export type ErrosDoPosto = ErrosPorCampo<'nome' | 'clienteId' | 'descontoDoDiaPeloContrato' | 'riscoVigenteDe'>

/**
 * Each field holds a message or a falsy value. The same edit and day must be given here and to
 * riscoParaGravar, because both fall back to `hoje` when no starting date was chosen.
 */
export function errosDoPosto({ form, aoAbrir, risco }: PostoEmEdicao, hoje: Dia): ErrosDoPosto {
  // Compared by reference with the form as opened: an incomplete rule that was already stored does
  // not stop someone from saving an unrelated change, but once replaced it must be complete or
  // removed.
  const desconto = form.descontoDoDiaPeloContrato
  return {
    nome: !form.nome.trim() && 'Informe o nome do posto.',
    clienteId: !form.clienteId && 'Vincule o posto a um cliente.',
    descontoDoDiaPeloContrato:
      desconto !== aoAbrir.descontoDoDiaPeloContrato &&
      !!desconto &&
      !excecaoComClausula(desconto) &&
      'No desconto do vale pelo contrato, escreva a cláusula e diga o que muda em alguma ausência — ou tire a regra.',
    // Antes disso os dias são de uma versão arquivada, que não se reescreve.
    riscoVigenteDe:
      !!risco?.vigenteDe &&
      abreVersaoDoRisco({ form, aoAbrir, risco }) &&
      (form.riscoVigenteDe || hoje) < risco.vigenteDe &&
      `O risco novo não pode valer desde antes de ${diaBr(risco.vigenteDe)}, quando começou o atual.`,
  }
}
