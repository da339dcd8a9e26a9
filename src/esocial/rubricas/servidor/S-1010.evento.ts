/*
 * Defines how the S-1010 event of a rubric is built, prepared and followed up. Preparing reads the
 * current row and refuses a rubric that is absent or deactivated; once the event is accepted, the
 * row is compared with what was sent and marked accordingly. Both directions go through
 * entradaDaRubrica, so the comparison is between like and like.
 */
import { RecusaDoEsocial } from '@/cadastro/esocial/pendencia'
import { estaNoGoverno, rotuloDaRubrica, situacaoNoGoverno } from '@/convencoes/rubricas/rubricaDaEmpresa'
import { rascunhoDaTabela } from '../../empregador/servidor/rascunhoDaTabela'
import { COLECOES_DO_ESOCIAL } from '../../eventos/colecoes'
import { mesmaEntrada } from '../../eventos/servidor/rascunhos'
import { tipoDeEvento } from '../../eventos/servidor/tipoDeEvento'
import { type EntradaDaRubrica, entradaDaRubrica, montarS1010 } from '../montarS1010'
import { abriuOutraLinha, eventosDaRubrica, lerRubrica } from './lerRubrica'

export default tipoDeEvento<EntradaDaRubrica>({
  montar: montarS1010,
  async preparar({ empresa, ambiente, referencia: { codRubr } }, mesa) {
    const linha = await lerRubrica(mesa, empresa.id, codRubr)
    if (!linha) throw new RecusaDoEsocial(`A rubrica ${codRubr ?? ''} não está na tabela desta empresa.`)
    if (linha.desativada) throw new RecusaDoEsocial(`A rubrica ${codRubr} está desativada.`)
    // Looks for a receipt among this environment's events; without one, the row's own status is
    // what can tell that the government already has the rubric.
    const semReciboAqui = !(await eventosDaRubrica(mesa, linha, ambiente)).some(({ recibo }) => recibo)
    return {
      ...rascunhoDaTabela(entradaDaRubrica(linha), rotuloDaRubrica(linha), { tipo: 'rubrica', codRubr }),
      fato: `${codRubr}_${linha.iniValid}`,
      // O governo tem a linha de antes de uma mudança com data, e não a que ela abre.
      ...(semReciboAqui &&
        !abriuOutraLinha(linha) &&
        estaNoGoverno(situacaoNoGoverno(linha, ambiente)) && { operacao: 'alteracao' }),
    }
  },
  // The row may have changed while the event travelled. If 'Ordenado' was sent and the table now
  // says 'Soldo', the row becomes 'alterada_depois' instead of 'aceita'.
  async aoAceitar({ empresaId, ambiente, referencia, entrada }, mesa) {
    const linha = await lerRubrica(mesa, empresaId!, referencia?.codRubr)
    if (!linha) return
    const noGoverno = mesmaEntrada(entrada, entradaDaRubrica(linha)) ? 'aceita' : 'alterada_depois'
    mesa.t.atualizar(`${mesa.raiz}/${COLECOES_DO_ESOCIAL.tabelas}/${linha.id}`, { noGoverno, ambiente })
  },
})
