import { onde } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import { useAusenciasDoVale } from '@/beneficios/politica/useAusenciasDoVale'
import { useConvencoes } from '@/cadastro/parametros/useConvencoes'
import type { Mes } from '@/data/calendario/dias'
import type { RespostaDaColecao } from '@/data/leituras/colecoes'
import { useColecaoConferida, useCollection } from '@/data/leituras/ganchos'
import { useTemServidor } from '@/data/offline/useTemServidor'
import { useRegistrosDoPonto } from '@/ponto/frequencia/useRegistrosDoPonto'
import { motivoDoErro } from '@/sessao/erros/frases'
import { buscasDaFolha, periodoDoPonto, type RegistrosDaFolha } from '../calculo/registrosDaFolha'
import { useContagensDosAfastamentos } from '../calculo/useContagensDosAfastamentos'

const SEM_INTERNET = 'Sem internet não dá para calcular a folha: ela aparece quando a conexão voltar.'
const POR_ATUALIZAR = 'O servidor está com dificuldade para responder, e os registros do mês podem não ser os de agora.'

/** Ao vivo. Nada vem enquanto faltar uma parte: meia leitura viraria falta e desconto. */
export function useRegistrosDaFolha(competencia: Mes) {
  const leituras = Object.entries(buscasDaFolha(competencia)).map(([nome, { colecao, filtros }]) => ({
    nome,
    // biome-ignore lint/correctness/useHookAtTopLevel: as buscas são sempre as mesmas, na mesma ordem
    ...(useColecaoConferida(colecao, ...filtros.map(filtro => onde(...filtro))) as RespostaDaColecao<unknown>),
  }))
  const { convencoes: biblioteca, ...daBiblioteca } = useConvencoes()
  const lendo = daBiblioteca.carregando || leituras.some(({ carregando }) => carregando)
  const doAmbiente = useMemo(
    () => Object.fromEntries(leituras.map(({ nome, data }) => [nome, data])) as unknown as RegistrosDaFolha,
    // biome-ignore lint/correctness/useExhaustiveDependencies: uma dependência por busca
    leituras.map(({ data }) => data),
  )
  // Os da cópia do aparelho já dizem que dias do ponto começar a ler; se o servidor disser outros, leem-se esses.
  const daCopia = useCollection('folhas_fechadas')
  const chegaramOsFechamentos = leituras.some(({ nome, carregando }) => nome === 'fechadas' && !carregando)
  const fechadas = chegaramOsFechamentos ? doAmbiente.fechadas : daCopia.data
  const sabeOPeriodo = chegaramOsFechamentos || !daCopia.carregando
  const ponto = useRegistrosDoPonto(sabeOPeriodo ? periodoDoPonto(competencia, fechadas) : null)
  const { efeitos: efeitosNosVales, ...dosVales } = useAusenciasDoVale(competencia, ponto.ocorrencias)
  const { contagens, ...dosAfastamentos } = useContagensDosAfastamentos({ competencia }, doAmbiente.zeradas)
  const listas = useMemo(
    (): RegistrosDaFolha => ({ ...doAmbiente, biblioteca, efeitosNosVales, contagens }),
    [doAmbiente, biblioteca, efeitosNosVales, contagens],
  )

  const temServidor = useTemServidor()
  const falha =
    leituras.find(uma => uma.erro)?.erro ??
    ponto.erro ??
    dosVales.erro ??
    dosAfastamentos.erro ??
    (daBiblioteca.erro && new Error(daBiblioteca.erro))
  // O Financeiro não lê o motivo das ausências: vê a prévia sem eles, e a conta que vale é a do servidor.
  const recusa = leituras.find(({ nome, semAcesso }) => semAcesso && nome !== 'motivos')?.semAcesso
  const semRede = !temServidor && (lendo || ponto.carregando)
  // Uns de agora e outros de antes também são meia leitura.
  const porAtualizar = [...leituras, ponto].some(uma => uma.porAtualizar)
  const erro = semRede
    ? SEM_INTERNET
    : (recusa ??
      (falha ? `Não consegui ler os registros do mês (${motivoDoErro(falha)}).` : porAtualizar ? POR_ATUALIZAR : null))
  const completos = !erro && !lendo && !dosVales.carregando && !dosAfastamentos.carregando && ponto.registros
  return { registros: completos ? listas : null, ponto: completos ? ponto.registros : null, erro }
}
