/*
 * Brings one company's INSS bill for one month into line with what its remessas withheld, all
 * inside one transaction. It reads the due date and the bills already stored, sets apart what was
 * paid outside the system, and leaves to `escritasDaGuia` the choice of creating, changing or
 * cancelling. It recalculates from the stored records each time, so running it again with nothing
 * changed writes nothing.
 */
import { CAMPO_ID } from '@nuvem/comum/consulta'
import type { Banco } from '@nuvem/servidor/banco'
import type { ParametrosDoDp } from '@/cadastro/parametros'
import { PARAMETROS_DO_DP_PADRAO } from '@/cadastro/parametros/padrao'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { idDoComplementoDaConta } from '@/data/lancamentos/despesa'
import { type AjustesDoCaixa, diasDeVencimento } from '@/financeiro/projecao/ajustesDoCaixa'
import { gravarDespesas, lerDespesas } from '@/financeiro/servidor/gravarDespesas'
import { diasDaFolha } from '@/folha/contas/diasDaFolha'
import type { DiariaDeEvento, RemessaDeEvento } from '../../tiposDaNoite'
import { escritasDaGuia, type GuiaDasDiarias, idDaGuia, inssDaGuiaDeFora, inssRetidoNoMes } from '../inssDasDiarias'

const MAXIMO_DE_COMPLEMENTOS = 20

/**
 * A remessa without a creation date counts as the oldest.
 */
const criadaEm = ({ criadoEm }: RemessaDeEvento) => criadoEm?.toMillis() ?? 0

/** Põe no Contas a Pagar o INSS que as remessas descontaram das diárias do mês; `nova` é a que acaba de as pagar. */
export const acertarGuia = (
  banco: Banco,
  ambiente: string,
  guia: GuiaDasDiarias,
  nova?: RemessaDeEvento,
): Promise<void> =>
  banco.transacao(async t => {
    const raiz = `orgs/${ambiente}`
    const dp = await t.ler<Partial<ParametrosDoDp>>(`${raiz}/config/dp`)
    const config = { ...PARAMETROS_DO_DP_PADRAO, ...dp }
    const ajustes = await t.ler<AjustesDoCaixa>(`${raiz}/financeiro_config/caixa`)
    const { compromissos } = diasDeVencimento(ajustes, config.feriadosExtras)
    const vencimento = diasDaFolha(guia.mes, guia.empresaId, config, compromissos).inss
    const id = idDaGuia(guia)
    // The order matters: `guardadas` keeps it, with the month's bill first, and its length gives
    // the number of the next complement.
    const ids = [id, ...Array.from({ length: MAXIMO_DE_COMPLEMENTOS }, (_, i) => idDoComplementoDaConta(id, i + 1))]
    const lidas = await lerDespesas(t, ambiente, ids)
    const guardadas = ids.flatMap(um => lidas.get(um) ?? [])
    // Os meses que já tinham vencido quando isto começou foram pagos por uma guia lançada à mão, ou pelo contador.
    const pagaPorFora = !guardadas.length && vencimento < hoje()
    // Past the due date with no bill stored, only a new remessa can owe something more; a change
    // or a deletion opens none.
    if (pagaPorFora && !nova) return

    const remessas = await t.buscar<RemessaDeEvento>(`${raiz}/eventos_remessas`, {
      filtros: [['data', '>=', `${guia.mes}-01`]],
    })
    const comOMes = remessas.filter(
      ({ recibo }) => recibo?.competencias.includes(guia.mes) && (recibo.empresaId ?? '') === guia.empresaId,
    )
    const jaMarcadas = comOMes.filter(um => um.inssPagoPorFora?.includes(guia.mes))
    // Here `nova` exists, because of the return above. Those created before it were on the guide
    // paid outside; `nova` itself was not.
    const deAntes = pagaPorFora ? comOMes.filter(um => criadaEm(um) < criadaEm(nova!) && !jaMarcadas.includes(um)) : []
    const porFora = [...jaMarcadas, ...deAntes]
    const doMes = comOMes.filter(um => !porFora.includes(um))
    const presencaIds = doMes.flatMap(({ recibo }) => Object.keys(recibo!.porPresenca))
    // With no diária to look for, the search is skipped and the amount withheld is zero.
    const diarias = presencaIds.length
      ? await t.buscar<DiariaDeEvento>(`${raiz}/eventos_diarias`, { filtros: [[CAMPO_ID, 'in', presencaIds]] })
      : []
    // What was paid outside is subtracted diária by diária: if one that had 1,907 on the outside
    // guide is paid again by a new remessa with the same 1,907 withheld, it adds 0, not another
    // 1,907.
    const escritas = escritasDaGuia({
      guia,
      guardadas,
      vencimento,
      retidoCentavos: inssRetidoNoMes(
        guia.mes,
        doMes,
        mapaPorId(diarias),
        inssDaGuiaDeFora(guia.mes, porFora, vencimento),
      ),
      fechadoAte: config.fechadoAte,
      agora: agoraEmISO(),
    })
    if (!escritas.length) return
    const [recusa] = (await gravarDespesas(t, { orgId: ambiente }, escritas)).recusas
    // Once a bill is stored, `pagaPorFora` is false on the next run; this mark is what still keeps
    // the older remessas out of the sum.
    for (const { id: remessaId, inssPagoPorFora = [] } of deAntes)
      t.atualizar(`${raiz}/eventos_remessas/${remessaId}`, { inssPagoPorFora: [...inssPagoPorFora, guia.mes] })
    if (recusa) console.warn(`[eventos] o INSS das diárias de ${guia.mes} não foi lançado: ${recusa.erro}`)
  })
