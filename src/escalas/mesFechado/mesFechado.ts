import { empresaNoMes, type FichaComEmpresas } from '@/cadastro/contrato/empresaDeOrigem'
import type { Mes } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'
import type { PedidoDeConfirmacao } from '@/data/ui/janelas/perguntas'
import { idDaFolhaFechada } from '@/folha/folhaFechada'
import { motivoDoErro } from '@/sessao/erros/frases'

export type IdDeEmpresa = string | null | undefined

/** Uma empresa, ou uma pessoa: cada mês é da empresa em que ela então estava. */
export type QuemPaga = IdDeEmpresa | FichaComEmpresas

export const quemPagou = (quem: QuemPaga, mes: Mes): IdDeEmpresa =>
  quem && typeof quem === 'object' ? empresaNoMes(quem, mes) : quem

/** Os ids em `meses_fechados` que podem fechar estes meses para estas empresas: o de cada uma, e o de todas. */
export const idsDosFechamentos = (competencias: readonly Mes[], empresaIds: readonly IdDeEmpresa[]): string[] => [
  ...new Set(competencias.flatMap(mes => [null, ...empresaIds].map(empresaId => idDaFolhaFechada(mes, empresaId)))),
]

export const estaFechadaEm = (vivos: ReadonlySet<string>, competencia: Mes, empresaId: IdDeEmpresa): boolean =>
  vivos.has(idDaFolhaFechada(competencia, empresaId)) || vivos.has(competencia)

export const perguntaDoMesFechado = (competencia: Mes): PedidoDeConfirmacao => ({
  titulo: `A folha de ${mesBr(competencia)} já está fechada`,
  tom: 'atencao',
  mensagem: `Ela já foi paga. Gravar a mudança não altera o que foi pago: a diferença aparece na Prévia da Folha de ${mesBr(competencia)}, pronta para lançar na folha seguinte — sem reabrir o mês.`,
  detalhes: [{ rotulo: 'Competência', valor: mesBr(competencia) }],
  confirmar: 'Gravar assim mesmo',
  cancelar: 'Voltar',
})

export const textoDaConferenciaQueFalhou = (erro: unknown): string =>
  `Não consegui conferir se a folha do mês está fechada (${motivoDoErro(erro)}). Nada foi gravado.`
