/*
 * Turns a before-and-after comparison of a person's money into short Portuguese phrases, one text
 * per optional rule. Small helpers each produce a piece or a falsy value, and the composing
 * functions choose which pieces matter for a rule and join them. The main rule's text falls back
 * to 'igual', while the other texts are empty when their comparison is null.
 */
import type { TipoDeVale } from '@/beneficios/tipos'
import { comPontos } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { quantidadeEmTexto } from '@/data/texto/quantidade'
import type { GarantiaDaConvencao } from '../../instrumentos'
import { nomeDoCampoPelaRegua } from '../../regua/clausulasEfetivas'
import type { ComparacaoDoDinheiro, DinheiroDaPessoa, MudancaNoDinheiro } from '../../regua/compararDinheiro'
import { ROTULOS_DAS_GARANTIAS } from '../../regua/garantias'

/**
 * Falsy members let a helper be written as `condition && text`, so a piece that does not apply
 * needs no branch.
 */
type Pedaco = string | false | null | undefined

/**
 * Compares the rendered texts, not the underlying values: two states that read the same count as
 * unchanged and yield false.
 */
function diferenca(
  { antes, depois }: MudancaNoDinheiro,
  rotulo: string,
  ler: (dinheiro: DinheiroDaPessoa) => string,
): Pedaco {
  const era = ler(antes)
  const fica = ler(depois)
  return era !== fica && `${rotulo} ${era} → ${fica}`
}

/**
 * Several rules of the same type are shown side by side with ' + ' instead of being summed; with
 * none, the dash still lets a gain or loss show up as a difference.
 */
const vale =
  (tipo: TipoDeVale) =>
  ({ beneficio }: DinheiroDaPessoa) =>
    beneficio.usadas
      .flatMap(({ alimentacao = [] }) => alimentacao.filter(regra => regra.tipo === tipo))
      .map(regra => formatarCentavos(regra.valorCentavos))
      .join(' + ') || '—'

const beneficio = (mudanca: MudancaNoDinheiro): Pedaco =>
  comPontos(
    diferenca(
      mudanca,
      'benefício:',
      ({ beneficio }) => beneficio.usadas.map(({ nome }) => nome).join(' → ') || 'perfil de benefício',
    ),
    diferenca(mudanca, 'VR', vale('VR')),
    diferenca(mudanca, 'VA', vale('VA')),
  )

/**
 * The fallback matters to the comparison too: losing the piso shows as a change from its name and
 * value to this text.
 */
const piso = (mudanca: MudancaNoDinheiro, semPiso = 'sem tabela'): Pedaco =>
  diferenca(mudanca, 'piso:', ({ piso }) =>
    piso ? `${piso.convencaoNome} ${formatarCentavos(piso.centavos)}` : semPiso,
  )

function adicionais({ mudaAdicionais, antes, depois }: MudancaNoDinheiro): Pedaco {
  // Lists just the reasons gained: from ['a'] to ['a', 'b'] it names 'b'. When reasons were only
  // lost the list is empty, and the text falls back to 'mudam'.
  const novos = depois.adicionais.porque.filter(motivo => !antes.adicionais.porque.includes(motivo))
  return mudaAdicionais && `adicionais: ${novos.join('; ') || 'mudam'}`
}

function garantias({ mudaGarantias, antes, depois }: MudancaNoDinheiro): Pedaco {
  const titulos = ({ emVigor }: DinheiroDaPessoa) =>
    (emVigor?.clausulas.estabilidades ?? []).map(({ tipo }: GarantiaDaConvencao) =>
      ROTULOS_DAS_GARANTIAS[tipo].toLowerCase(),
    )
  // As with the adicionais, a guarantee that disappears is not named; the generic phrase covers
  // that case.
  const novas = titulos(depois).filter(titulo => !titulos(antes).includes(titulo))
  return mudaGarantias && (novas.length ? `garantias: ${novas.join(', ')}` : 'garantias mudam')
}

function percentualDoReajuste({ depois }: MudancaNoDinheiro): string | null {
  const percentual = depois.emVigor?.clausulas.reajuste?.percentual
  // Testing the type instead of truthiness keeps a percentage of 0 as '0%'; null is left for a
  // missing one.
  return typeof percentual === 'number' ? `${quantidadeEmTexto(percentual)}%` : null
}

function daChave(mudanca: MudancaNoDinheiro): string {
  // These warnings appear even when before and after match, so 'igual' also requires that there be
  // none.
  const { avisos } = mudanca.depois.adicionais
  return (
    comPontos(
      beneficio(mudanca),
      diferenca(mudanca, 'desconto do VT', ({ beneficio: { vt } }) =>
        vt ? `${quantidadeEmTexto(vt.descontoPct)}%` : '—',
      ),
      adicionais(mudanca),
      avisos.length > 0 && `atenção: ${avisos.join(' ')}`,
      piso(mudanca, 'sem convenção'),
    ) || 'igual'
  )
}

/**
 * The reajuste text is interpolated as it comes, so callers must pass real words: a null here
 * would be printed literally.
 */
const somando = (mudanca: MudancaNoDinheiro, reajuste: Pedaco): string =>
  comPontos(
    beneficio(mudanca),
    piso(mudanca),
    adicionais(mudanca),
    mudanca.mudaReajuste && `reajuste: ${reajuste}`,
    garantias(mudanca),
  )

function dosVariosAcordos(mudanca: MudancaNoDinheiro): string {
  const [{ emVigor }, percentual] = [mudanca.depois, percentualDoReajuste(mudanca)]
  return somando(
    mudanca,
    emVigor && percentual ? `de ${nomeDoCampoPelaRegua(emVigor, 'reajuste')} (${percentual})` : 'nenhum',
  )
}

/**
 * Unlike the sums, this says only that the adicionais change, without naming the reasons.
 */
const trocandoDeInstrumento = (mudanca: MudancaNoDinheiro): string =>
  comPontos(beneficio(mudanca), piso(mudanca), mudanca.mudaAdicionais && 'adicionais mudam')

/** O que cada interruptor mudaria no dinheiro da pessoa; vazio, a regra opcional não muda nada. */
export const textosDoDinheiro = ({ chave, soma, porEmpresa, variosAcordos, abrangencia }: ComparacaoDoDinheiro) => ({
  chave: daChave(chave),
  soma: soma ? somando(soma, percentualDoReajuste(soma) ?? 'o da convenção') : '',
  categoriaPorEmpresa: porEmpresa ? trocandoDeInstrumento(porEmpresa) : '',
  variosAcordos: variosAcordos ? dosVariosAcordos(variosAcordos) : '',
  abrangencia: abrangencia ? trocandoDeInstrumento(abrangencia) : '',
})
