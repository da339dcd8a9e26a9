/*
 * Decides whether a write to a union, an instrument or the rule switches may go through. Each
 * `grava` function compares the record before and after: false is a plain denial, while
 * `recusarSe` refuses with a text for the person. Permission is tested first, then the effect on
 * companies outside the person's reach, and the content last. The instrument rules also look up
 * employee records, since an exception on a record can tie someone to a convention that doesn't
 * list their company.
 */
import type { MudancaDeDocumento, OutroRegistro, Procura } from '@nuvem/comum/acesso'
import { iguais } from '@nuvem/comum/consulta'
import { recusarSe } from '@nuvem/comum/erros'
import { naoMudou } from '@nuvem/comum/mudanca'
import type { Funcionario } from '@/cadastro/tipos'
import { diaNoFuso, hoje } from '@/data/calendario/fuso'
import { cnpjValido } from '@/data/texto/documento'
import { type Ator, atorPode, temPapel } from '@/sessao/permissoes/ator'
import { FOLHA } from '@/sessao/permissoes/conjuntos'
import { alcancaEmpresa, ehAcordoDeOutras, limitesDaPessoa, soOAlcance } from '@/sessao/permissoes/limites'
import { type Instrumento, jaSeApagou, type Sindicato, validarVigenciaDaVersao } from '../instrumentos'
import { quemSegue } from '../sindicatos/instrumentos/quemSegue'
import {
  type ComAsChaves,
  estadoDoInterruptor,
  mesesDepoisDeDesligar,
  oQueImpedeDeLigar,
  REGRAS_OPCIONAIS,
} from './chaves'

export const cuidaDosSindicatos = (quem: Ator): boolean => temPapel(quem, ...FOLHA) && atorPode(quem, 'editar')

const escrito = (texto: unknown): boolean => typeof texto === 'string' && texto.trim() !== ''
const ehCnpj = (texto: unknown): boolean => /^\d{14}$/.test(String(texto ?? '')) && cnpjValido(texto)

/** O CNPJ que já pode ter ido ao eSocial não muda mais; o que tem um dígito errado, que ele recusa, corrige-se. */
export function gravaSindicato(quem: Ator, mudanca: MudancaDeDocumento): boolean {
  const [antes, depois] = [mudanca.antes, mudanca.depois] as (Partial<Sindicato> | null)[]
  // A write with nothing after it is a deletion, and a union is not deleted through here.
  if (!cuidaDosSindicatos(quem) || !depois) return false
  const { nome, cnpj } = depois
  recusarSe(!escrito(nome) && 'Escreva o nome do sindicato.')
  // Has to come before the checks below: otherwise renaming a union whose valid CNPJ is already
  // stored would be refused as a change of CNPJ.
  if (cnpj === antes?.cnpj) return true
  recusarSe(ehCnpj(antes?.cnpj) && 'O CNPJ do sindicato já está gravado, e não muda mais: cadastre o outro à parte.')
  // A blank CNPJ passes; one that is filled in needs fourteen bare digits, without punctuation,
  // and right check digits.
  recusarSe(!!cnpj && !ehCnpj(cnpj) && 'CNPJ inválido — confira os números.')
  return true
}

const eDeOutros = (quem: Ator, { tipo, empresaIds }: Partial<Instrumento>): boolean =>
  tipo === 'ACT' && ehAcordoDeOutras(quem, empresaIds)

/** As empresas que esta pessoa não alcança, e o que seguem dele. */
function outrasQueSeguem(quem: Ator, { empresaIds = [], anexos = [] }: Partial<Instrumento>): string[] {
  const eDeOutra = (id: string) => !!id && !alcancaEmpresa(quem, id)
  // Sorted at the end, so that two lists with the same followers compare as equal whatever order
  // they were stored in.
  return quemSegue({
    empresaIds: empresaIds.filter(eDeOutra),
    anexos: anexos.filter(({ empresaId }) => eDeOutra(empresaId)),
  }).sort()
}

/** Quem só o segue por exceção não está nele: só a ficha o diz. */
function regeOutrosPorExcecao(quem: Ator, id: string, procurar: Procura): boolean {
  // With no limits on employee records the person sees all of them, so nobody can be hidden and
  // the search is spared.
  if (!limitesDaPessoa('funcionarios', quem).length) return false
  const fichas = procurar<Funcionario>('funcionarios', []).filter(({ enquadramentoSindical }) =>
    enquadramentoSindical?.some(({ instrumentoId }) => instrumentoId === id),
  )
  // If the reach filter drops a record, someone the person can't see follows this instrument by
  // exception.
  return soOAlcance(quem)('funcionarios', fichas).length < fichas.length
}

const ativasDe = ({ versoes }: Partial<Instrumento>): string[] =>
  Array.isArray(versoes) ? versoes.flatMap(versao => (versao?.situacao === 'ativa' ? versao.id : [])) : []

/** Sem a versão ativa, a convenção deixa de reger os outros como se a tivessem apagado. */
function deixaDeReger({ antes, depois }: MudancaDeDocumento): boolean {
  // Deleting counts, and so does marking as `apagada` a convention that wasn't marked before; one
  // already marked doesn't count again for that.
  if (!depois || (depois.apagada === true && antes?.apagada !== true)) return true
  // Compared by id. With v1 and v2 active before and just v1 active after, v2 is missing and the
  // answer is true, whether it was removed or turned back into a draft.
  const ficam = new Set(ativasDe(depois))
  return ativasDe(antes ?? {}).some(id => !ficam.has(id))
}

const SEGUE_OUTRA =
  'Uma empresa que você não vê também segue esta convenção: só quem cuida de todas as empresas a apaga, a tira dela ou remove uma versão ativa.'

/** O rascunho copiado da biblioteca entra como veio; a versão ativa decide salário, e tem de estar em ordem. */
export function gravaInstrumento(
  quem: Ator,
  mudanca: MudancaDeDocumento,
  _outro: OutroRegistro,
  procurar: Procura = () => [],
): boolean {
  // On creation there is no earlier record, and the empty object stands for an instrument that
  // nobody follows yet.
  const antes = (mudanca.antes ?? {}) as Partial<Instrumento>
  if (!cuidaDosSindicatos(quem) || eDeOutros(quem, antes)) return false
  // Kept as a function so that the employee search runs only when the change really takes rules
  // away, and only if the lists on the instrument haven't already answered.
  const segueOutra = () => outrasQueSeguem(quem, antes).length > 0 || regeOutrosPorExcecao(quem, mudanca.id, procurar)
  recusarSe(deixaDeReger(mudanca) && segueOutra() && SEGUE_OUTRA)
  // A que se apagou de um dia em diante rege ainda os dias de antes, também para quem a vê como era.
  if (!mudanca.depois) {
    recusarSe(jaSeApagou(antes) && 'Esta convenção já se apagou de um dia em diante, e rege ainda os dias de antes.')
    return true
  }
  const { nome, categoria, tipo, sindicatoLaboralId, ...listas } = mudanca.depois as Partial<Instrumento>
  const { versoes = [], anexos = [], empresaIds = [], postosQueEscolheram = [] } = listas
  // An empty or null entry inside a list would break the destructuring further down, so it is
  // denied before any list is read.
  const legivel = (lista: unknown) => Array.isArray(lista) && lista.every(Boolean)
  if (!escrito(nome) || !escrito(categoria) || ![versoes, anexos, empresaIds, postosQueEscolheram].every(legivel))
    return false
  // The same test was made on the earlier record; repeating it on the new one stops an agreement
  // from being turned into one of other companies.
  if (eDeOutros(quem, mudanca.depois)) return false
  // Equality works in both directions: a person with limited reach can neither remove a company
  // they don't see nor add one.
  recusarSe(!iguais(outrasQueSeguem(quem, antes), outrasQueSeguem(quem, mudanca.depois)) && SEGUE_OUTRA)
  // An edit that leaves these four fields alone, such as attaching a company, isn't held up by the
  // state of versions stored earlier.
  if (mudanca.antes && naoMudou(mudanca, ['versoes', 'tipo', 'sindicatoLaboralId', 'empresaIds'])) return true
  const assinado = escrito(sindicatoLaboralId) && (tipo !== 'ACT' || empresaIds.length > 0)
  // Anything that isn't a draft counts as in force here, not just the active versions.
  const emVigor = versoes.filter(({ situacao }) => situacao !== 'rascunho')
  recusarSe(
    emVigor.length > 0 &&
      !assinado &&
      'Uma versão só vale com o sindicato laboral escolhido e, num acordo, com as empresas que o assinaram.',
  )
  // The first message found is enough to refuse; with none, the index gives undefined and the
  // write goes on.
  recusarSe(emVigor.flatMap(validarVigenciaDaVersao)[0])
  return true
}

/** Ninguém liga sem ter comparado uma competência inteira, nem muda os meses em que uma regra já contou. */
export function gravaChavesDaRegua(quem: Ator, mudanca: MudancaDeDocumento): boolean {
  if (!atorPode(quem, 'dpParametros')) return false
  const [antes, depois] = [mudanca.antes ?? {}, mudanca.depois ?? {}] as [ComAsChaves, ComAsChaves]
  const competencia = hoje().slice(0, 7)
  // The main switch and each optional rule go through the same checks, and one failure refuses the
  // whole write.
  for (const qual of ['chave', ...REGRAS_OPCIONAIS] as const) {
    const era = estadoDoInterruptor(antes, qual)
    const fica = estadoDoInterruptor(depois, qual)
    const liga = !!fica.ligadaEm && fica.ligadaEm !== era.ligadaEm
    const compara = !!fica.sombraDesde && fica.sombraDesde !== era.sombraDesde
    // `contou` may stay as it was or, when the rule is being switched off, take the value worked
    // out from the earlier state. Any other value would rewrite months already counted.
    const contou = era.ligadaEm && !fica.ligadaEm ? [era.contou, mesesDepoisDeDesligar(era, competencia)] : [era.contou]
    // With the current month at 2026-03, a switch turned on at a local day of 2026-03-05 passes
    // and one of 2026-02-28 is refused. The instant is first converted to the local day, because
    // near midnight the month could differ.
    const deOutroMes =
      (compara && fica.sombraDesde !== competencia) ||
      (liga && !diaNoFuso(fica.ligadaEm).startsWith(competencia)) ||
      !contou.some(meses => iguais(meses ?? null, fica.contou ?? null))
    recusarSe(
      deOutroMes &&
        'Uma regra dos sindicatos só muda do mês atual em diante, e outra pessoa pode tê-la mudado agora: recarregue a página e repita.',
    )
    // Judged on the state before the write, so a comparison started in this same change doesn't
    // count as done.
    recusarSe(liga && oQueImpedeDeLigar(antes, qual, competencia))
  }
  return true
}
