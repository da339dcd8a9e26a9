import { CAMPO_ID } from '@nuvem/comum/consulta'
import { mesBr } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import type { MesaDeAlguem } from '@/data/servidor/mesa'
import { emLista, primeiroNome } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { veValores } from '@/sessao/permissoes/direitos'
import { foiAoBanco } from '../../pagamentoDaPresenca'
import { lerRegraDoRecibo, restoDoMes } from '../../pagar/servidor/gerarRemessa'
import { chaveDoMesDaPessoa, inssPorDescontar } from '../../recibo/inss'
import type { DadosFiscaisDoPrestador } from '../../tipos'
import type { PresencaDeEvento } from '../../tiposDaNoite'
import { custoNoMesFechado, type NoiteMudada } from './custoNoMesFechado'

/** As que se devem por esta noite, com o dia dela: o que foi ao banco já não muda. */
const porPagarNa = ({ evento, presencas }: NoiteMudada['era']): PresencaDeEvento[] =>
  evento.status === 'Cancelado' ? [] : presencas.flatMap(um => (foiAoBanco(um) ? [] : { ...um, data: evento.data }))

/**
 * O teto do INSS enche-se pela ordem das noites: se uma das que se deviam sai da conta, a que se pagou antes dela levou INSS a menos.
 */
async function inssQueFicouPorDescontar(
  { t, raiz, ator }: MesaDeAlguem,
  mudadas: readonly NoiteMudada[],
): Promise<string> {
  const eram = mudadas.flatMap(({ era }) => porPagarNa(era))
  const ficam = mudadas.flatMap(({ fica }) => porPagarNa(fica))
  const agora = mapaPorId(ficam)
  const baixaram = eram.filter(um => {
    const fica = agora.get(um.id)
    const noMesmoMes = fica?.data.slice(0, 7) === um.data.slice(0, 7)
    return (um.diariaCentavos ?? 0) > ((noMesmoMes && fica?.diariaCentavos) || 0)
  })
  if (!baixaram.length) return ''
  const { jaDescontado, foraDoTeto, porPagar } = await restoDoMes(t, ator.orgId, eram)
  const mesDaPessoa = ({ prestadorId, data }: PresencaDeEvento) => chaveDoMesDaPessoa(prestadorId, data.slice(0, 7))
  const aRever = [...agruparPor(baixaram, mesDaPessoa)].filter(([chave]) => (foraDoTeto.get(chave) ?? 0) > 0)
  if (!aRever.length) return ''

  const { aplica, base } = await lerRegraDoRecibo(t, ator.orgId)
  if (!aplica) return ''
  const fiscais = mapaPorId(
    await t.buscar<DadosFiscaisDoPrestador>(`${raiz}/prestadores_fiscal`, {
      filtros: [[CAMPO_ID, 'in', [...new Set(aRever.map(([, [um]]) => um!.prestadorId))]]],
    }),
  )
  const aindaSeDevem = agruparPor([...porPagar, ...ficam], mesDaPessoa)
  const faltas = aRever.flatMap(([chave, [um]]) => {
    const { prestadorId, prestadorNome, data } = um!
    const mes = data.slice(0, 7)
    const centavos = inssPorDescontar(base, mes, fiscais.get(prestadorId), {
      diarias: aindaSeDevem.get(chave) ?? [],
      jaDescontadoCentavos: jaDescontado.get(chave) ?? 0,
      foraDoTetoCentavos: foraDoTeto.get(chave) ?? 0,
    })
    const quanto = veValores(ator) ? `, ${formatarCentavos(centavos)}` : ''
    return centavos ? `${primeiroNome(prestadorNome)} (${mesBr(mes)}${quanto})` : []
  })
  return faltas.length
    ? ` Faltou descontar INSS do que já se pagou a ${emLista(faltas)}: sai da próxima diária do mesmo mês e, se não houver outra, é a empresa que o deve.`
    : ''
}

/** O que quem muda uma noite tem de ouvir do dinheiro que já se mexeu, ou já se entregou, por ela e pelas outras. */
export const avisosDoDinheiro = async (mesa: MesaDeAlguem, mudadas: readonly NoiteMudada[]): Promise<string> =>
  (await custoNoMesFechado(mesa, mudadas)) + (await inssQueFicouPorDescontar(mesa, mudadas))
