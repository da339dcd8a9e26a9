import type { Filtro } from '@nuvem/comum/consulta'
import type { LinhaGuardada } from '@nuvem/comum/linhas'
import { z } from 'zod'
import { SITUACAO_ATIVO } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { type Dia, type Mes, somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { diaBr, mesBr } from '@/data/calendario/textos'
import { abrirMesa, mudarComData } from '@/data/servidor/mesa'
import { emLista } from '@/data/texto/basico'
import { RecusaDoEsocial } from '@/esocial/pendencia'
import { acaoDoEsocial, idDeRegistro } from '@/esocial/servidor/acao'
import { empresaNoMes } from '@/folha/contrato/empresaDeOrigem'
import { type CabecalhoDaFolha, FOLHA_COM_LINHAS } from '@/folha/folhaFechada'
import { DECIMO_COM_LINHAS, type DecimoFechado } from '../../decimo/decimoFechado'
import { MENOR_MOTIVO_DE_DESFAZER, podeDesfazer } from '../rescisaoConfirmada'
import { arquivarConfirmacao, lerConfirmacaoEmVigor, type MesaDoDp } from './confirmacaoEmVigor'
import { devolverAEscalaEAoRelogio } from './escalaERelogio'

/** A pessoa ficou fora da escala e do relógio por engano: ninguém bateu o ponto por ela. */
function avisoDosDiasFora(dtDeslig: Dia): string[] {
  const primeiro = somarDias(dtDeslig, 1)
  if (primeiro >= hoje()) return []
  return [
    `De ${diaBr(primeiro)} até ontem, os dias de trabalho sem ponto contam como falta: abone os que a empresa deve.`,
  ]
}

type Fechamento = Pick<DecimoFechado, 'id' | 'empresaId' | 'fechadaEm'> & { linhasGuardadas?: { versao: string } }

/** Os fechamentos em que a pessoa não tem linha. */
async function fechadosSemEla<F extends Fechamento>(
  { t, raiz, funcionarioId }: MesaDoDp,
  { colecao, linhas }: { colecao: string; linhas: string },
  desde: Filtro,
): Promise<F[]> {
  const fechados = await t.buscar<F>(`${raiz}/${colecao}`, { filtros: [desde] })
  const dela = await t.buscar<LinhaGuardada>(`${raiz}/${linhas}`, {
    filtros: [['funcionarioId', '==', funcionarioId], desde],
  })
  return fechados.filter(
    ({ id, linhasGuardadas }) => !dela.some(l => l.registroId === id && l.versao === linhasGuardadas?.versao),
  )
}

/** O que fechou enquanto a pessoa estava desligada não lhe paga nada. */
async function avisoDoQueFechouSemEla(mesa: MesaDoDp, ficha: Funcionario, dtDeslig: Dia): Promise<string[]> {
  const saida = dtDeslig.slice(0, 7)
  const folhas = await fechadosSemEla<CabecalhoDaFolha & Fechamento>(mesa, FOLHA_COM_LINHAS, [
    'competencia',
    '>=',
    saida,
  ])
  const decimos = await fechadosSemEla<DecimoFechado>(mesa, DECIMO_COM_LINHAS, ['ano', '>=', Number(saida.slice(0, 4))])
  const eDela = ({ empresaId, fechadaEm }: Fechamento, mes: Mes) =>
    fechadaEm > dtDeslig && (!empresaId || empresaId === empresaNoMes(ficha, mes))
  const semEla = [
    ...folhas
      .filter(folha => !folha.reabertaEm && eDela(folha, folha.competencia))
      .map(({ competencia }) => `a folha de ${mesBr(competencia)}`),
    ...decimos
      .filter(decimo => decimo.situacao === 'fechada' && eDela(decimo, `${decimo.ano}-12`))
      .map(({ ano }) => `o 13º de ${ano}`),
  ]
  return semEla.length
    ? [`Já fechou sem esta pessoa ${emLista([...new Set(semEla)].sort())}: reabra para lhe pagar.`]
    : []
}

export default acaoDoEsocial({
  entrada: z.object({ funcionarioId: idDeRegistro, motivo: z.string().trim().min(MENOR_MOTIVO_DE_DESFAZER).max(500) }),
  executar: ({ funcionarioId, motivo }, { ator, banco }) =>
    banco.transacao(async t => {
      const mesa = { ...abrirMesa(t, ator), funcionarioId }
      const emVigor = await lerConfirmacaoEmVigor(mesa)
      const { porque } = podeDesfazer(emVigor)
      if (porque) throw new RecusaDoEsocial(porque)
      const { fichaAntes, desligados, dtDeslig } = emVigor.rescisao!
      const porPagar = await avisoDoQueFechouSemEla(mesa, emVigor.ficha, dtDeslig)
      await arquivarConfirmacao(mesa, emVigor, motivo)
      mudarComData(mesa, 'funcionarios', emVigor.ficha, {
        status: fichaAntes.status ?? SITUACAO_ATIVO,
        desligamentoEm: fichaAntes.desligamentoEm ?? '',
        rescisaoId: '',
        motivoDesligamento: '',
      })
      return {
        avisos: [...(await devolverAEscalaEAoRelogio(mesa, desligados)), ...avisoDosDiasFora(dtDeslig), ...porPagar],
      }
    }),
})
