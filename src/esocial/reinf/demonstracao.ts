/*
 * Builds sample Reinf data by sending a month through a simulated Receita. Invoices become R-2020
 * events, planoDoMes turns them into declarations, and ensaiar writes each one as XML, has it
 * processed and merges the answer into the event. The list `aceitos` is shared and grows by one at
 * each call, so the order counts: the closing goes last, after the month's other declarations.
 */
import { SERVICOS } from '@/cadastro/demonstracao/empresas'
import type { Cliente, Empresa, PerfilDaReinf } from '@/cadastro/tipos'
import { fonteDaBase } from '@/data/base/fonte'
import { mesAnterior } from '@/data/calendario/dias'
import { documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { lerServicosFiscais } from '@/faturamento/fiscal/lerServicosFiscais'
import type { Contrato, Fatura } from '@/faturamento/tipos'
import { montarEventosR2020 } from './montarEventosR2020'
import { mudancaPeloRetorno } from './servidor/desfechos'
import { type Declaracao, declaracaoDoFechamento, eventoDaDeclaracao, planoDoMes } from './servidor/planoDoMes'
import { processarLoteDaReinf } from './servidor/receitaDoEnsaio'
import { lerRetornoDaReinf } from './servidor/retornoDaReinf'
import { xmlDoLoteDaReinf } from './servidor/xmlDaReinf'
import { COLECOES_DA_REINF, type EventoReinf } from './tipos'

/** No ensaio: o mês retrasado fechado e conferido, e o passado ainda por preparar. */
export const parte: ParteDaDemonstracao = {
  depoisDe: ['cadastro', 'faturamento'],
  gerar(hoje, acervo) {
    // With a `hoje` in May, mesPassado is April and perApur is March.
    const mesPassado = mesAnterior(hoje.slice(0, 7))
    const perApur = mesAnterior(mesPassado)
    const reinf: PerfilDaReinf = {
      obrigadaEcd: true,
      optanteCprb: false,
      inicio: perApur,
      contato: { nome: 'Rosana Teixeira', cpf: '52998224725', telefone: '2125550142', email: 'dp@example.com' },
    }
    // The profile is merged in memory because the events need it in this same run, while its
    // document is only returned at the end.
    const empresa = { ...mapaPorId(acervo<Empresa>('empresas')).get(SERVICOS)!, reinf }
    const previa = montarEventosR2020({
      faturas: acervo<Fatura>('faturas'),
      contratos: mapaPorId(acervo<Contrato>('contratos')),
      clientes: mapaPorId(acervo<Cliente>('clientes')),
      config: lerServicosFiscais(mapaPorId(acervo<{ id: string }>('config')).get('servicos_fiscais')),
      notasPorFatura: new Map(),
      empresa,
      perApur,
    })

    const aceitos: EventoReinf[] = []
    function ensaiar(declaracao: Declaracao): void {
      // The position in the list gives the minute, so the fifth event is stamped 14:04; the
      // remainder by 60 keeps the minute valid in a longer list.
      const instante = `${mesPassado}-10T14:${String(aceitos.length % 60).padStart(2, '0')}:00.000Z`
      const { evento, xml } = eventoDaDeclaracao(declaracao, { empresa, ambiente: 'falso' }, instante, aceitos.length)
      const lote = xmlDoLoteDaReinf(evento.contribuinte, [{ ...evento, xml }])
      const { protocolo, consulta } = processarLoteDaReinf(lote, aceitos, instante)
      // The outcome is spread last so that it overrides the fields of the newly built event.
      aceitos.push({ ...evento, protocolo, ...mudancaPeloRetorno(lerRetornoDaReinf(consulta).eventos.get(evento.id)!) })
    }
    planoDoMes(empresa, previa, [], fonteDaBase()).novas.forEach(ensaiar)
    ensaiar(declaracaoDoFechamento(perApur, previa.eventos.length > 0))

    return [
      documento('empresas', { id: SERVICOS, reinf }),
      documento(COLECOES_DA_REINF.config, { id: SERVICOS, ambiente: 'falso' }),
      ...aceitos.map(evento => documento(COLECOES_DA_REINF.eventos, evento)),
    ]
  },
}
