/*
 * Closes one parcel of the 13º for one company. The slow part, reading the records and a year of
 * punches per person, runs before the transaction. Inside it the closings, vacations and
 * terminations are read, the lines are calculated, and the result is compared with the totals the
 * user saw. Only after these checks are the document, its lines and the audit entry written,
 * through the same transaction.
 */
import { caminhoDaColecao } from '@nuvem/comum/caminhos'
import { recusa, recusarSe } from '@nuvem/comum/erros'
import type { Transacao } from '@nuvem/servidor/banco'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { gravarComLinhas, lerComLinhas } from '@nuvem/servidor/linhas'
import { z } from 'zod'
import { leitorDaEmpresa } from '@/cadastro/empresas/leitorDaEmpresa'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { diaBr, quantidadeComNome } from '@/data/calendario/textos'
import { baseDoAmbiente } from '@/data/servidor/baseLegal'
import { anotarAcaoNaTrilha } from '@/data/servidor/trilha'
import { umIdOuVazio } from '@/data/servidor/umId'
import { compararTexto } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { emFatias } from '@/data/trabalho/emFatias'
import { filtrosDasRescisoes } from '@/folha/calculo/registrosDaFolha'
import {
  COLECAO_DECIMOS_FECHADOS,
  comOQueSePagouAntes,
  DECIMO_COM_LINHAS,
  type DecimoFechado,
  decimoReabertoDepoisDePago,
  idDoDecimoFechado,
  impedimentoDeFechar,
  type LinhaDoDecimoFechado,
  montarDecimoFechado,
  PARCELAS_DO_DECIMO,
  primeiroDiaDoDecimo,
  ROTULOS_DAS_PARCELAS_DO_DECIMO,
  VALORES_DO_DECIMO,
} from '@/folha/decimo/decimoFechado'
import { lerAcertos, lerFechamentosDosAcertos } from '@/folha/diferencas/servidor/conferirDiferencas'
import { recusarOTotal } from '@/folha/fechamento/servidor/quemMudouDeEmpresa'
import { primeirosNomes, queValem, seCancelam } from '@/folha/fechamento/travasDoFechamento'
import { COLECAO_RESCISOES, type Rescisao } from '@/folha/rescisao/rescisaoConfirmada'
import { podeFecharODecimo } from '@/sessao/permissoes/direitos'
import { conferirLimites } from '@/sessao/servidor/limites'
import type { Ferias } from '../../tipos'
import { apuradorDoDecimo, fichaNoAno, temDecimoNoAno } from '../apuracao'
import { linhasAFechar } from '../itensDoDecimo'
import { lerBatidasDoAno, lerRegistrosDoDecimo } from './lerDecimo'

const MUDARAM = 'Os valores mudaram enquanto você conferia. Confira a lista e feche de novo.'

/**
 * Loads the year's closings of every company and parcel, each with its lines, since
 * `linhasAFechar` and `impedimentoDeFechar` both look beyond the one being closed.
 */
async function lerFechamentos(t: Transacao, ambiente: string, ano: number): Promise<DecimoFechado[]> {
  const colecao = caminhoDaColecao(ambiente, COLECAO_DECIMOS_FECHADOS)
  const fechamentos: DecimoFechado[] = []
  for (const { id } of await t.buscar(colecao, { filtros: [['ano', '==', ano]] }))
    fechamentos.push((await lerComLinhas(t, ambiente, DECIMO_COM_LINHAS, id))!)
  return fechamentos
}

/**
 * Carries the reopening details into the new document, which would otherwise be written without
 * them. A parcel that was never reopened adds nothing.
 */
function aReabertura(anterior: DecimoFechado | undefined) {
  if (!anterior?.reabertaEm) return {}
  const { reabertaEm, reabertaPor = 'DP', motivoReabertura = '' } = anterior
  // When the parcel had already been paid before the reopening, its first payment day is kept
  // apart, because the rewritten document takes a new `pagamentoEm`. If not, the value is `false`
  // and spreading it adds no field.
  const pagaDesde = decimoReabertoDepoisDePago(anterior) && { pagaDesde: primeiroDiaDoDecimo(anterior) }
  return { reabertaEm, reabertaPor, motivoReabertura, ...pagaDesde }
}

/** O aumento que a folha já acertou não se paga outra vez no 13º refeito. */
async function recusarOAumentoJaPago(
  t: Transacao,
  ambiente: string,
  anterior: DecimoFechado,
  linhas: readonly LinhaDoDecimoFechado[],
) {
  const pagas = new Map(anterior.linhas.map(linha => [linha.funcionarioId, linha]))
  // Looks for people whose salary differs from the earlier closing and whose gross went up: salary
  // 200000 to 220000 with gross 200000 to 220000 is caught. A gross that rises on an unchanged
  // salary is not, nor is someone absent from the earlier closing.
  const comAumento = linhas.filter(({ funcionarioId, salarioCentavos, brutoCentavos }) => {
    const paga = pagas.get(funcionarioId)
    return paga && paga.salarioCentavos !== salarioCentavos && paga.brutoCentavos < brutoCentavos
  })
  if (anterior.parcela !== 'anual' || !comAumento.length) return
  // Settlements are looked up under December of the closing's year, and just the `decimoAnterior`
  // differences that still hold count. Someone with a raise but no such difference can be redone
  // normally.
  const acertos = await lerAcertos(t, ambiente, `${anterior.ano}-12`)
  const diferencasDe = (id: string) => queValem(acertos.get(id), 'decimoAnterior')
  const nomes = comAumento.flatMap(({ funcionarioId, nome }) => (diferencasDe(funcionarioId).length ? nome : []))
  const pagos = comAumento.flatMap(({ funcionarioId }) => diferencasDe(funcionarioId))
  const oQueFechou = { fechadas: await lerFechamentosDosAcertos(t, ambiente, pagos), hoje: hoje() }
  const cancele = ', ou cancele antes a diferença: o 13º refeito paga-a com as horas de dezembro'
  recusarSe(
    nomes.length > 0 &&
      `${primeirosNomes(nomes)}: a diferença do 13º pelo aumento já foi paga ou lançada, e refazê-lo a pagaria outra vez. Use "Só as pessoas marcadas" sem ela${seCancelam(cancele, pagos, oQueFechou)}.`,
  )
}

/** Refaz a conta de cada pessoa desde as batidas, e só fecha se der o que se viu na página. */
export default funcao({
  entrada: z.object({
    ano: z.number().int().min(2000).max(2100),
    parcela: z.enum(PARCELAS_DO_DECIMO),
    empresaId: umIdOuVazio,
    pagamentoEm: z.string().max(10),
    escolhidos: z.array(z.string().max(200)).max(20_000).nullish(),
    totaisVistos: z.record(z.enum(['pessoas', ...VALORES_DO_DECIMO]), z.number()),
  }),
  quem: ator => podeFecharODecimo(ator.role, ator.permissoes, ator.isSuperAdmin),
  async executar({ totaisVistos, ...pedido }, contexto) {
    const { banco, ator } = contexto
    const { ano, parcela, empresaId } = pedido
    await conferirLimites(contexto, { empresa: empresaId })
    const baseLegal = await baseDoAmbiente(banco, ator.orgId)
    // Taken before the records are read. Were it taken afterwards, a termination confirmed during
    // that reading would look older than the data and escape the `saiuEntretanto` test.
    const lidoEm = agoraEmISO()
    const registros = await lerRegistrosDoDecimo(banco, ator.orgId, ano)
    const apurar = apuradorDoDecimo(registros, ano, hoje(), baseLegal)
    const empresaDe = leitorDaEmpresa(registros.empresas)
    // The company is the one of the `ficha` as `fichaNoAno` gives it for the year, so the
    // selection does not rest directly on the current record.
    const fichas = registros.funcionarios.filter(
      ficha => empresaDe(fichaNoAno(ficha, ano)) === empresaId && temDecimoNoAno(ficha, ano),
    )
    const pessoas = await emFatias(
      fichas.sort((a, b) => compararTexto(a.nome, b.nome)),
      async func => ({ ...apurar(func, await lerBatidasDoAno(banco, ator.orgId, ano, func.id)), func }),
    )
    const docId = idDoDecimoFechado(ano, parcela, empresaId)
    const alvo = `${ROTULOS_DAS_PARCELAS_DO_DECIMO[parcela]} de ${ano}`

    return banco.transacao(async t => {
      const fechamentos = await lerFechamentos(t, ator.orgId, ano)
      // The state is looked up inside the transaction because the parcel may have been closed
      // while the punches were being read. A reopened closing passes and becomes `anterior`.
      const anterior = fechamentos.find(({ id }) => id === docId)
      if (anterior?.situacao === 'fechada')
        throw recusa(`${alvo} já foi fechada por ${anterior.fechadaPor}. Para mudar, reabra com o motivo.`)
      const impedimento = impedimentoDeFechar(fechamentos, pedido, hoje())
      if (impedimento) throw recusa(impedimento)
      const ferias = await t.buscar<Ferias>(caminhoDaColecao(ator.orgId, 'ferias'), {
        filtros: [
          ['inicio', '>=', `${ano}-01-01`],
          ['inicio', '<=', `${ano}-12-31`],
        ],
      })
      const rescisoes = await t.buscar<Rescisao>(caminhoDaColecao(ator.orgId, COLECAO_RESCISOES), {
        filtros: filtrosDasRescisoes(`${ano}-01`, `${ano}-12`),
      })
      const calculadas = linhasAFechar(
        pessoas,
        { ...pedido, fechamentos, ferias, rescisoes, quadro: registros.funcionarios },
        baseLegal,
      )
      // For a reopened parcel the new lines are joined with what was paid before, and this must
      // come first: the raise check and the totals below both work on the joined lines.
      const linhas = anterior ? comOQueSePagouAntes(calculadas, anterior, pedido.pagamentoEm) : calculadas
      if (anterior) await recusarOAumentoJaPago(t, ator.orgId, anterior, linhas)
      const montado = montarDecimoFechado({ ...pedido, linhas, quem: ator.nome, agoraIso: agoraEmISO() })
      if (!montado.ok) throw recusa(montado.motivo)
      const { totais } = montado.doc
      // Quem sai enquanto se relê o ano de batidas recebe o 13º no termo, que não conta com este fechamento.
      const saiuEntretanto = rescisoes.some(
        ({ funcionarioId, confirmadaEm }) =>
          confirmadaEm >= lidoEm && linhas.some(linha => linha.funcionarioId === funcionarioId),
      )
      // The comparison is exact, to the cent, on the totals of the assembled document. If the page
      // showed 10 people and the lines now give 11, `pessoas` differs and the closing is not
      // accepted as seen.
      const mudou = ([campo, visto]: [string, number]) => totais[campo as keyof typeof totais] !== visto
      // This is tested separately because a person may leave without the totals showing it, and a
      // total that happens to match must not let the closing through.
      if (saiuEntretanto) throw recusa(MUDARAM)
      if (Object.entries(totaisVistos).some(mudou))
        recusarOTotal(
          MUDARAM,
          { fichas: registros.funcionarios, pagamentos: fechamentos, empresaId, mes: `${ano}-12`, ator },
          {
            visto: totais,
            texto: `${quantidadeComNome(totais.pessoas, 'pessoa', 'pessoas')}, ${formatarCentavos(totais.brutoCentavos)} de 13º bruto`,
          },
        )

      // The reopening fields are spread first, so a field also present in the assembled document
      // takes the new value.
      await gravarComLinhas(t, ator.orgId, DECIMO_COM_LINHAS, docId, { ...aReabertura(anterior), ...montado.doc })
      const resumo = `Fechou: ${quantidadeComNome(totais.pessoas, 'pessoa', 'pessoas')}, pagamento em ${diaBr(pedido.pagamentoEm)}`
      // The entry receives the transaction `t`, which ties it to the closing it describes.
      anotarAcaoNaTrilha(t, ator, { colecao: COLECAO_DECIMOS_FECHADOS, docId, alvo, resumo })
      return { pessoas: totais.pessoas }
    })
  },
})
