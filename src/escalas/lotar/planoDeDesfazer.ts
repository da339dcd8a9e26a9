import { estaDesligada } from '@/cadastro/situacaoDaPessoa'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { pluralizar } from '@/data/texto/basico'
import { jornadasAnterioresValidas, mudaAJornada } from '../jornada/jornadaPorData'
import { lotacaoEmVigor } from '../jornada/lotacao'
import { postoAtivo } from '../jornada/situacaoDoPosto'
import type { CamposDoLote, ItemDoLote, Jornada, JornadaAnterior, Lotacao, LoteDeEscala } from '../tipos'
import type { Cadastros } from './cadastros'
import { camposEm, camposQueDiferem, ROTULOS_DOS_CAMPOS, recortarCampos, valorNoResumo } from './camposDoLote'
import { bloqueiosDaVolta, jornadaParaGravar, type Liberar } from './conferirLotacao'

export interface PlanoDeDesfazer {
  erro: string | null
  restaurar: { escalaId: string; funcionarioNome: string; patch: CamposDoLote & Pick<Lotacao, 'jornadasAnteriores'> }[]
  ficam: { funcionarioNome: string; motivo: string }[]
}

/** O histórico de antes do lote, mais o que alguém mudou com data depois dele, já sem a mudança do lote. */
function historicoSemOLote(atual: Lotacao, item: ItemDoLote, volta: CamposDoLote, aPartirDe: Dia): JornadaAnterior[] {
  const vespera = somarDias(aPartirDe, -1)
  const deAntes = item.jornadasAnteriores ?? []
  const deAgora = jornadasAnterioresValidas(atual.jornadasAnteriores)
  if (!deAgora.some(({ ate }) => ate === vespera)) return deAgora
  const { postoId: _, status: __, ...jornadaDeVolta } = volta
  const posteriores = deAgora
    .filter(({ ate }) => ate > (deAntes.at(-1)?.ate ?? ''))
    .map(anterior => (anterior.ate > vespera ? { ...anterior, ...jornadaDeVolta } : anterior))
  const difere = (anterior: JornadaAnterior) =>
    mudaAJornada(jornadaParaGravar(anterior as Jornada), jornadaParaGravar({ ...atual, ...volta }))
  return [...deAntes, ...posteriores.slice(0, posteriores.findLastIndex(difere) + 1)]
}

function porQueNaoVolta(
  volta: Lotacao,
  reabre: boolean,
  cadastros: Cadastros,
  hoje: Dia,
  liberar?: Liberar,
): string | null {
  const outra = reabre && cadastros.lotacoesDe(volta.funcionarioId).find(l => l.id !== volta.id && lotacaoEmVigor(l))
  if (outra)
    return `já tem outra lotação ativa (${valorNoResumo('postoId', outra.postoId, cadastros.nomeDoPosto)}) — reabrir deixaria em dois postos`
  if (!lotacaoEmVigor(volta)) return null
  const pessoa = cadastros.pessoaDe(volta.funcionarioId)
  if (pessoa && estaDesligada(pessoa, hoje))
    return 'saiu da empresa depois do lote — não volta ao posto (encerre a lotação)'
  const posto = cadastros.postoDe(volta.postoId)
  // Quem é da reserva técnica nunca teve posto.
  if (volta.postoId && !postoAtivo(posto))
    return `o posto ${posto?.nome ? `"${posto.nome}" ` : ''}foi desativado depois do lote — voltar poria a pessoa num posto fechado`
  const bloqueios = bloqueiosDaVolta(volta, cadastros, hoje, liberar)
  return bloqueios.length ? `a régua da lei barra voltar: ${bloqueios.join(' · ')}` : null
}

function oQueMudouDepois(atual: Lotacao, { depois }: ItemDoLote, { nomeDoPosto }: Cadastros): string | null {
  if (!camposEm(depois).length) return 'registro do lote sem o que voltar'
  const [campo] = camposQueDiferem(atual, depois)
  if (!campo) return null
  return `mudou depois do lote (${ROTULOS_DOS_CAMPOS[campo]} agora: ${valorNoResumo(campo, atual[campo], nomeDoPosto)}) — fica como está`
}

export function planoDeDesfazerLote(
  lote: LoteDeEscala | null | undefined,
  cadastros: Cadastros,
  hoje: Dia,
  liberar?: Liberar,
): PlanoDeDesfazer {
  const plano: PlanoDeDesfazer = { erro: null, restaurar: [], ficam: [] }
  if (!lote) return { ...plano, erro: 'Lote não encontrado.' }
  if (lote.desfeitoEm) return { ...plano, erro: 'Este lote já foi desfeito.' }
  if (!lote.itens?.length) return { ...plano, erro: 'Este lote não tem nada para desfazer.' }
  const atuais = mapaPorId(cadastros.escalas)
  for (const item of lote.itens) {
    const funcionarioNome = item.funcionarioNome || 'colaborador'
    const atual = atuais.get(item.escalaId)
    if (!atual) {
      plano.ficam.push({ funcionarioNome, motivo: 'a lotação foi apagada depois do lote' })
      continue
    }
    const volta = recortarCampos(item.antes, camposEm(item.depois))
    const motivo =
      oQueMudouDepois(atual, item, cadastros) ??
      porQueNaoVolta({ ...atual, ...volta }, volta.status === 'Ativo', cadastros, hoje, liberar)
    const historico = lote.aPartirDe && { jornadasAnteriores: historicoSemOLote(atual, item, volta, lote.aPartirDe) }
    if (motivo) plano.ficam.push({ funcionarioNome, motivo })
    else plano.restaurar.push({ escalaId: atual.id, funcionarioNome, patch: { ...volta, ...historico } })
  }
  return plano
}

export const resumoDoDesfazer = ({ restaurar, ficam }: PlanoDeDesfazer): string =>
  pluralizar(restaurar.length, 'lotação voltou ao que era', 'lotações voltaram ao que eram') +
  (ficam.length ? `; ${pluralizar(ficam.length, 'ficou como está', 'ficaram como estão')}` : '')
