/*
 * Turns publications of the Base into the Portuguese phrases shown on screen: how far one has got
 * on its way to the clients, and the label, value and situation of its line. The functions keep no
 * state; the definitions and the way to name a client come in as arguments. textosDaPublicacao
 * builds on dimensoesEmTexto and rotuloDaChave, while textoDaPropagacao works alone.
 */
import { rotulosDosEstagios } from '@/contador/valores/agente'
import { type DefinicaoDaChave, type DimensoesDaLinha, ROTULOS_DAS_DIMENSOES } from '@/data/base/linhas'
import { valorDaBaseEmTexto } from '@/data/base/valores'
import { dataHoraBr, diaBr, quantidadeComNome } from '@/data/calendario/textos'
import type { PropagacaoDaPublicacao, PublicacaoNaBase } from './tipos'

/**
 * Whatever is not a finite number from zero up becomes 0, so the phrase never shows NaN or a
 * negative count: -1, '3' and undefined give 0, and 2.9 gives 2.
 */
const contagem = (n: unknown): number => (typeof n === 'number' && Number.isFinite(n) && n >= 0 ? Math.floor(n) : 0)

/** Como vai a ida das atualizações aos clientes; nulo quando não há o que dizer. */
export function textoDaPropagacao(atualizacoes?: Partial<PropagacaoDaPublicacao> | null): string | null {
  if (!atualizacoes) return null
  const geradas = quantidadeComNome(contagem(atualizacoes.geradas), 'atualização', 'atualizações')
  const n = `${geradas} em ${quantidadeComNome(contagem(atualizacoes.ambientes), 'cliente', 'clientes')}`
  const falharam = Array.isArray(atualizacoes.faltam) ? atualizacoes.faltam.length : 0
  const comFalha = quantidadeComNome(falharam, 'cliente falhou', 'clientes falharam')
  switch (atualizacoes.situacao) {
    case 'na_fila':
    case 'andando':
      return `Levando aos clientes com a Central… (${n} até agora)`
    case 'repetindo':
      // The verb must agree with the count in comFalha: one failed client gives 'é tentado', while
      // zero or two give 'são tentados'.
      return `${n}; ${comFalha} e ${falharam === 1 ? 'é tentado' : 'são tentados'} de novo a cada 15 minutos`
    case 'concluida':
      return `Chegou aos clientes: ${n}`
    case 'interrompida_pelo_desfazer':
      return `Parou ao ser desfeita (${n})`
    // The argument is Partial, so situacao may be absent; an unknown one also ends here and shows
    // nothing.
    default:
      return null
  }
}

/**
 * A dimension without a label appears under its own name. No dimensions give '', which
 * textosDaPublicacao relies on to leave out the dash.
 */
export const dimensoesEmTexto = (dimensoes: DimensoesDaLinha = {}): string =>
  Object.entries(dimensoes)
    .map(([nome, valor]) => `${ROTULOS_DAS_DIMENSOES[nome as keyof typeof ROTULOS_DAS_DIMENSOES] ?? nome} ${valor}`)
    .join(', ')

type Definicoes = Readonly<Record<string, DefinicaoDaChave | undefined>>

export const rotuloDaChave = (chave: string, definicoes: Definicoes): string => definicoes[chave]?.rotulo ?? chave

export function textosDaPublicacao(
  publicacao: PublicacaoNaBase,
  definicoes: Definicoes,
  nomeDoCliente: (id: string) => string,
) {
  const { chave, degrau, ambientesDoDegrau = [], vigencia, efeitoImediato, desfeitaEm, em } = publicacao
  const onde = dimensoesEmTexto(publicacao.dimensoes)
  // The unit recorded in the publication comes before the one in the definition, and 'texto'
  // serves when neither has one.
  const valor = valorDaBaseEmTexto(publicacao.valorNovo, publicacao.unidade ?? definicoes[chave]?.unidade ?? 'texto')
  const clientes = degrau !== 'todos' && ambientesDoDegrau.length > 0
  return {
    rotulo: publicacao.rotulo || rotuloDaChave(chave, definicoes),
    resto: `${onde && ` — ${onde}`} → ${valor} a partir de ${diaBr(vigencia?.inicio)}`,
    situacao: [
      (rotulosDosEstagios[degrau] ?? degrau) + (clientes ? `: ${ambientesDoDegrau.map(nomeDoCliente).join(', ')}` : ''),
      dataHoraBr(em),
      efeitoImediato && 'efeito imediato',
      desfeitaEm && `desfeita em ${dataHoraBr(desfeitaEm)}`,
    ]
      .filter(Boolean)
      .join(' · '),
  }
}
