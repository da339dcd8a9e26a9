import type { Filtro } from '@nuvem/comum/consulta'
import type { LinhaGuardada } from '@nuvem/comum/linhas'
import { z } from 'zod'
import { SITUACAO_ATIVO } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { diaBr, mesBr } from '@/data/calendario/textos'
import { abrirMesa, mudarComData } from '@/data/servidor/mesa'
import { RecusaDoEsocial } from '@/esocial/pendencia'
import { acaoDoEsocial, idDeRegistro } from '@/esocial/servidor/acao'
import { empresaNoMes } from '@/folha/contrato/empresaDeOrigem'
import { type CabecalhoDaFolha, FOLHA_COM_LINHAS, folhaFechadaVigente } from '@/folha/folhaFechada'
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

/** O mês que fechou enquanto a pessoa estava desligada não lhe paga nada. */
async function avisosDasFolhasSemEla({ t, raiz }: MesaDoDp, ficha: Funcionario, dtDeslig: Dia): Promise<string[]> {
  const desde: Filtro = ['competencia', '>=', dtDeslig.slice(0, 7)]
  const { colecao, linhas } = FOLHA_COM_LINHAS
  const fechadas = await t.buscar<CabecalhoDaFolha>(`${raiz}/${colecao}`, { filtros: [desde] })
  const dela = await t.buscar<LinhaGuardada>(`${raiz}/${linhas}`, {
    filtros: [['funcionarioId', '==', ficha.id], desde],
  })
  return [...new Set(fechadas.map(({ competencia }) => competencia))].sort().flatMap(mes => {
    const folha = folhaFechadaVigente(fechadas, mes, empresaNoMes(ficha, mes))
    const semEla =
      folha && !dela.some(linha => linha.registroId === folha.id && linha.versao === folha.linhasGuardadas?.versao)
    return semEla ? `A folha de ${mesBr(mes)} fechou sem esta pessoa: para lhe pagar o mês, reabra-a.` : []
  })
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
      const porPagar = await avisosDasFolhasSemEla(mesa, emVigor.ficha, dtDeslig)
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
