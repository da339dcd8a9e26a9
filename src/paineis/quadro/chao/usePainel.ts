import { createContext, useContext } from 'react'
import type { Cliente, Funcionario } from '@/cadastro/tipos'
import type { Dia } from '@/data/calendario/dias'
import type { RegistroDaOperacao } from '@/data/empresa/escopo'
import { type EstadoDaLeitura, TUDO_LIDO } from '@/data/leituras/estado'
import type { EstiloDoGrafico } from '@/data/ui/graficos/estiloDoGrafico'
import type { BatidasPorPessoa } from '@/escalas/batidas/batidasReunidas'
import type { Ausencia } from '@/escalas/jornada/ausenciasPorDia'
import type { Lotacao, Posto } from '@/escalas/tipos'
import type { Contrato } from '@/faturamento/tipos'
import type { PresencaAoVivo } from '@/ponto/conferir/presenca/presencaAoVivo'

export type ModoDoPainel = 'tela' | 'tv'

interface Sempre {
  modo: ModoDoPainel
  /** Se alguém está arrumando os cartões, com mudanças por salvar. */
  emMontagem: boolean
  estilo: EstiloDoGrafico
  /** O dia do negócio, seja qual for o fuso do aparelho. */
  hoje: Dia
  /** Em milissegundos. */
  agora: number
  pertenceEmpresa: (empresaId: string | null | undefined) => boolean
  /** Vazia: todas. */
  empresaDoRecorte: string
  /** Quantas linhas uma lista mostra antes do "ver todas". */
  linhasNoBloco: number
  /** Por que o que está nulo ainda não veio. */
  leitura: EstadoDaLeitura
}

interface Quadro {
  /** Só os da empresa escolhida; as outras listas vêm inteiras. */
  funcionarios: readonly Funcionario[]
  /** Quem ela paga neste mês e tem a lotação à vista: quem só vê alguns postos não conta o ponto dos outros. */
  apuraveis: readonly Funcionario[]
  escalas: readonly Lotacao[]
  postos: readonly Posto[]
  clientes: readonly Cliente[]
  contratos: readonly Contrato[]
  postoNaEmpresa: (registro: RegistroDaOperacao) => boolean
}

interface PresencaDoDia {
  aoVivo: PresencaAoVivo
  ocorrenciasDeHoje: readonly Ausencia[]
  /** As de hoje e as dos dias em volta, de todas as empresas, sem o lugar nem a prova de cada uma. */
  batidas: BatidasPorPessoa
}

type Nulos<T> = { [Campo in keyof T]: null }

/**
 * O que todo cartão recebe. As listas e a presença são nulas até chegarem, e quando a leitura falha: conferida uma
 * (`if (!postos)`), as outras que vêm com ela também valem.
 */
export type ContextoDoCartao = Sempre &
  ((Nulos<Quadro> & Nulos<PresencaDoDia>) | (Quadro & Nulos<PresencaDoDia>) | (Quadro & PresencaDoDia))

/** Para o cartão que não mostra a presença: as batidas do dia, quando demoram ou falham, não o calam. */
export const leituraDosCadastros = ({ postos, leitura }: Pick<ContextoDoCartao, 'postos' | 'leitura'>) =>
  postos ? TUDO_LIDO : leitura

export const ContextoDoPainel = createContext<ContextoDoCartao | null>(null)

export function usePainel(): ContextoDoCartao {
  const painel = useContext(ContextoDoPainel)
  if (!painel) throw new Error('Cartão fora do RecorteDoPainel')
  return painel
}
