/*
 * Turns the lines of the cargos table into what is stored, and writes them with the salary history
 * and the removed cargos in one call. Manual saving and pulling pisos from a convention both end
 * in `gravarCargos`, which cleans the lines, refuses repeated names, works out the category
 * changes, asks for confirmation and then writes. A refusal notifies and returns false before
 * anything is written. Previous names are matched by position, so the lines and the list of cargos
 * must stay in the same order throughout.
 */
import type { ValeDesde } from '@nuvem/comum/anteriores'
import { CAMPO_ID } from '@nuvem/comum/consulta'
import type { ConvencaoDaBiblioteca, FuncaoDaTabela } from '@/convencoes/tipos'
import { agoraEmISO } from '@/data/calendario/fuso'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { somaDe } from '@/data/empresa/somaDe'
import { motivoDaRecusa } from '@/data/gravacao/mudancasDaEdicao'
import type { RespostaDaColecao } from '@/data/leituras/colecoes'
import { lerComValores, lerUmaVez } from '@/data/leituras/umaVez'
import { emLista, pluralizar } from '@/data/texto/basico'
import type { Notificar } from '@/data/ui/avisos/toasts'
import { nomesDoCargo, procurarCargo } from '../cargos'
import { aplicarCategoriasDosCargos, ativasNoCargo } from '../cargos/categoriasDosCargos'
import { confirmarCargos } from '../cargos/confirmarCategorias'
import { normalizarNomeDeCargo } from '../cargos/nomeDeCargo'
import { comOsTirados, ehDoPiso, type MudancaNoCargo } from '../cargos/passadoDosCargos'
import {
  acrescentarAoHistoricoDosCargos,
  aplicarSalariosDaConvencao,
  mudancasDosCargos,
} from '../cargos/salariosDosCargos'
import { gravarParametros, type ParametrosDaTela } from '../parametros'
import type { Cargo, Funcionario } from '../tipos'
import { catalogoDeOcupacoes, codigoDaCbo } from './catalogoDeOcupacoes'
import { idDoCargo, type LinhaDeCargo } from './edicaoDosCargos'
import { sugerirCbo } from './sugerirCbo'

/** O que a gravação precisa saber da tela no momento em que se salva. */
export interface TelaDosCargos {
  /**
   * `config` is the state before the change: categories, salary history and removed cargos are all
   * worked out against it.
   */
  parametros: Pick<ParametrosDaTela, 'config' | 'carregadoDoBanco'>
  /** Para dizer quantas pessoas mudam de vale. */
  pessoas: RespostaDaColecao<Funcionario>
  quem: { uid: string; nome: string }
  notify: Notificar
}

const sugestaoDoCatalogo = (nome: string): string | undefined =>
  sugerirCbo(nome, catalogoDeOcupacoes.ocupacoes, catalogoDeOcupacoes.ambiguos).sugestao?.codigo

/** O cargo digitado, pronto para entrar no alto da tabela; `repetido` quando já existe; nulo sem nome. */
export function acrescentarCargo(digitado: string, cargos: readonly Cargo[]): Cargo | { repetido: string } | null {
  // Inner spaces are collapsed because `idDoCargo` just trims and lowercases: "Vigia   Noturno"
  // would otherwise pass as a different cargo from "Vigia Noturno".
  const nome = digitado.trim().replace(/\s+/g, ' ')
  if (!nome) return null
  if (cargos.some(cargo => idDoCargo(cargo.nome) === idDoCargo(nome))) return { repetido: nome }
  const cbo = sugestaoDoCatalogo(nome)
  // Without a suggestion the spread adds no `cbo` key at all. The salary of 0 leaves the cargo
  // under the "semSalario" filter until someone fills it in.
  return { nome, salarioBaseCentavos: 0, ativo: true, contaNaCota: true, ...(cbo && { cbo }) }
}

/**
 * Gives every cargo the same stored shape: a negative or absent salary becomes 0, and `ativo` and
 * `contaNaCota` are true unless they are exactly false. A CBO that `codigoDaCbo` can't read is
 * kept as typed, trimmed, so that a half-filled code isn't lost on saving.
 */
function comoGuardar(cargo: Cargo): Cargo {
  const { categoriaPorEmpresa, origem } = cargo
  return {
    ...cargo,
    nome: cargo.nome.trim(),
    salarioBaseCentavos: Math.max(0, cargo.salarioBaseCentavos ?? 0),
    ativo: cargo.ativo !== false,
    contaNaCota: cargo.contaNaCota !== false,
    cbo: codigoDaCbo(cargo.cbo) ?? (cargo.cbo?.trim() || undefined),
    categoriaSindical: cargo.categoriaSindical?.trim() || undefined,
    categoriaDiferenciada: cargo.categoriaDiferenciada || undefined,
    categoriaPorEmpresa: Object.keys(categoriaPorEmpresa ?? {}).length > 0 ? categoriaPorEmpresa : undefined,
    origem: origem ?? undefined,
  }
}

/**
 * Returns the second of two equal names, as typed on its line, or undefined when there is none.
 * "Vigia" and " vigia " count as the same.
 */
function nomeRepetido(linhas: readonly LinhaDeCargo[]): string | undefined {
  const vistos = new Set<string>()
  for (const { cargo } of linhas) {
    if (vistos.has(idDoCargo(cargo.nome))) return cargo.nome
    vistos.add(idDoCargo(cargo.nome))
  }
}

/** Subir o salário base não sobe o de ninguém: quem o muda fica sabendo de quem falta. */
async function quemFicouAbaixo(linhas: readonly LinhaDeCargo[], cargos: readonly Cargo[]): Promise<string> {
  // A line with no `guardado` starts from 0, so a new cargo with a salary also counts as a rise.
  const subiram = linhas.filter(
    ({ cargo, guardado }) => (cargo.salarioBaseCentavos ?? 0) > (guardado?.salarioBaseCentavos ?? 0),
  )
  if (!subiram.length) return ''
  const daTabela = procurarCargo(cargos)
  const quadro = await lerUmaVez('funcionarios_quadro')
  const doCargo = subiram.map(({ cargo }) => ({
    cargo,
    ativas: ativasNoCargo(quadro, nomesDoCargo(daTabela, cargo.nome)),
  }))
  const ids = doCargo.flatMap(({ ativas }) => ativas.map(({ id }) => id))
  const fichas = mapaPorId(await lerComValores('funcionarios', CAMPO_ID, ids))
  const abaixo = doCargo.flatMap(({ cargo, ativas }) => {
    // A missing record or a salary of 0 becomes infinity, so that nobody without a known salary is
    // counted as underpaid. With a base of 200_000 and people at 180_000, 0 and 210_000, just the
    // first counts.
    const ganham = ativas.map(({ id }) => fichas.get(id)?.salarioCentavos || Number.POSITIVE_INFINITY)
    const quantas = ganham.filter(centavos => centavos < cargo.salarioBaseCentavos!).length
    return quantas ? { nome: cargo.nome, quantas } : []
  })
  if (!abaixo.length) return ''
  const quantas = somaDe(abaixo, um => um.quantas)
  const ganham = pluralizar(quantas, 'pessoa ainda ganha', 'pessoas ainda ganham')
  const dosCargos = emLista(abaixo.map(({ nome }) => nome))
  // The leading space is part of the text, because the caller joins the pieces of the notice with
  // nothing between them.
  return ` ${ganham} menos do que o novo salário base de ${dosCargos}: ${quantas > 1 ? 'suba-as' : 'suba-a'} pela ficha, ou pela coluna Salário de uma planilha.`
}

/** Grava a tabela, o histórico dos salários e as categorias numa vez só; verdadeiro quando gravou. */
export async function gravarCargos(
  { parametros, pessoas, quem, notify }: TelaDosCargos,
  daTela: readonly LinhaDeCargo[],
  origem: string,
  aviso: string,
  jaDatada?: (mudanca: MudancaNoCargo) => ValeDesde | false,
): Promise<boolean> {
  // Returns false so that a caller can notify and leave in a single `return`.
  const recusar = (motivo: string) => {
    notify(motivo, 'error')
    return false
  }
  if (!parametros.carregadoDoBanco) return recusar('Os cargos ainda estão carregando — nada foi gravado.')
  // Nameless lines are dropped before any position is used; filtering later would shift the places
  // that `nomeAntes` looks up.
  const linhas = daTela
    .filter(({ cargo }) => cargo.nome.trim())
    .map(linha => ({ ...linha, cargo: comoGuardar(linha.cargo) }))
  const repetido = nomeRepetido(linhas)
  if (repetido) return recusar(`Já existe o cargo "${repetido}".`)

  const { config } = parametros
  // One instant is taken for the whole save, so the category changes and the salary history carry
  // the same time.
  const em = agoraEmISO()
  // The saved name at that position is what tells a rename from a new cargo: "Vigia" turned into
  // "Vigia Noturno" still answers "Vigia", and a line that was never saved answers undefined.
  const nomeAntes = (lugar: number) => linhas[lugar]?.guardado?.nome
  const { mudancas, renomes, ...novos } = aplicarCategoriasDosCargos(
    config,
    linhas.map(({ cargo }) => cargo),
    (_, lugar) => nomeAntes(lugar),
    cargo => cargo.categoriaSindical,
    { por: quem.uid, porNome: quem.nome, em },
  )

  if (mudancas.length > 0) {
    // The people's records are required just when a change alters today's money; other category
    // changes go on even if those records can't be read.
    const mudaOVale = mudancas.some(({ mudaODinheiroDeHoje }) => mudaODinheiroDeHoje)
    if (mudaOVale && (pessoas.erro || pessoas.semAcesso))
      return recusar('Não consigo ler as fichas para dizer quantas pessoas mudam de vale — nada foi gravado.')
    if (mudaOVale && pessoas.carregando)
      return recusar(
        'Ainda carregando as fichas — sem elas não dá para dizer quantas pessoas mudam de vale. Nada foi gravado; tente de novo em alguns segundos.',
      )
  }
  const cargos = await confirmarCargos({
    antes: config,
    depois: { ...config, ...novos },
    mudancas,
    nomeAntes,
    jaDatada,
    pessoas: pessoas.data,
  })
  // Without a confirmed list nothing is written, and no notice is given from here.
  if (!cargos) return false

  const alteracoes = mudancasDosCargos(config.cargos, cargos, { origem, por: quem.nome, em })
  try {
    const cargosHistorico = acrescentarAoHistoricoDosCargos(config.cargosHistorico, alteracoes)
    // The saved versions go in, not the edited ones, so a renamed line still stands for the cargo
    // it came from; new lines contribute null.
    const cargosTirados = comOsTirados(
      config,
      linhas.map(({ guardado }) => guardado),
    )
    const tirados = cargosTirados.length > 0 && { cargosTirados }
    // `cargos` comes after `...novos` so that the confirmed list wins over any list `novos`
    // brings. When `tirados` is false, the spread adds nothing and the field stays out of the
    // write.
    await gravarParametros({ ...novos, cargos, cargosHistorico, ...tirados }, config)
  } catch (erro) {
    console.error('[cargos]', erro)
    return recusar(motivoDaRecusa(erro) ?? 'Não consegui gravar os cargos — nada mudou. Tente de novo.')
  }
  const levados = renomes.filter(({ levouAResposta }) => levouAResposta).map(({ de, para }) => `${de} → ${para}`)
  const comOVale =
    levados.length > 0 &&
    ` A categoria do benefício foi junto para o nome novo (${levados.join(', ')}); o nome antigo continua com a dele, porque as fichas não mudam de cargo sozinhas.`
  // Quem não pode ler as fichas também grava os cargos.
  const abaixo = await quemFicouAbaixo(linhas, cargos).catch(() => '')
  // By now the table is saved, so a failure while looking for underpaid people just leaves that
  // sentence out and the result is still true.
  notify([aviso, comOVale, abaixo].filter(Boolean).join(''))
  return true
}

export const salvarCargos = (tela: TelaDosCargos, linhas: readonly LinhaDeCargo[]): Promise<boolean> =>
  gravarCargos(tela, linhas, 'manual', 'Cargos salvos — a ficha do colaborador já usa a lista e o salário base.')

/** Traz os pisos das funções marcadas e grava a tabela na hora. */
export async function puxarDaConvencao(
  tela: TelaDosCargos,
  linhas: readonly LinhaDeCargo[],
  convencao: ConvencaoDaBiblioteca,
  marcadas: readonly FuncaoDaTabela[],
): Promise<boolean> {
  // The result is matched to `linhas` by position further down, which counts on existing cargos
  // keeping their places and created ones coming after them.
  const { cargos, criados, atualizados } = aplicarSalariosDaConvencao(
    linhas.map(({ cargo }) => cargo),
    marcadas,
    {
      convencaoId: convencao.id,
      convencaoNome: convencao.nome,
      vigenteDe: convencao.vigenteDe || null,
      registro: convencao.registroMediador || null,
      em: agoraEmISO(),
    },
  )
  let preenchidos = 0
  const resultado = cargos.map((cargo, lugar): LinhaDeCargo => {
    // A readable CBO is left alone; an empty or unreadable one is replaced if the catalogue has a
    // suggestion for the name.
    const cbo = codigoDaCbo(cargo.cbo) ? undefined : sugestaoDoCatalogo(cargo.nome)
    if (cbo) preenchidos++
    // An existing line keeps its `id` and `guardado`, so the save can still see what it was; a
    // place beyond the old lines gets a new line with nothing saved.
    const linha = linhas[lugar] ?? { id: idDoCargo(cargo.nome), guardado: null }
    return { ...linha, cargo: cbo ? { ...cargo, cbo } : cargo }
  })
  // Names are normalized here and in the callback below, so that a difference in writing doesn't
  // keep a marked function from matching its cargo.
  const puxados = new Set(marcadas.map(({ nome }) => normalizarNomeDeCargo(nome)))
  const sobreOsCbos = preenchidos > 0 ? ` · ${preenchidos} CBO(s) preenchido(s) pelo catálogo oficial — confira` : ''
  return gravarCargos(
    tela,
    resultado,
    `CCT ${convencao.nome}`,
    `${criados} cargo(s) criado(s) e ${atualizados} salário(s) atualizado(s) a partir da convenção${sobreOsCbos}.`,
    // O piso vale desde que a convenção começou: os meses de antes continuam com o que o cargo pagava.
    mudanca => ehDoPiso(mudanca) && puxados.has(normalizarNomeDeCargo(mudanca.cargo)) && convencao.vigenteDe,
  )
}
