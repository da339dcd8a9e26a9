/*
 * Builds the S-1010 event for one rubrica. entradaDaRubrica reduces the stored rubrica to what the
 * event declares, and montarS1010 checks the context, the operation, the validity and the fields
 * with a single coletor before describing the XML. The result carries either the event or what
 * montarComPendencias makes of the pendências gathered.
 */
import { ColetorDePendencias } from '@/cadastro/esocial/pendencia'
import type { DadosDaRubrica, RubricaDaEmpresa } from '@/convencoes/rubricas/rubricaDaEmpresa'
import {
  conferirValidade,
  type EntradaDeTabela,
  elementoDaOperacao,
  grupoDeIdentificacao,
  operacaoDaTabela,
} from '../empregador/tabela'
import { cortarTexto } from '../montagem/campos'
import { type ContextoDaMontagem, conferirContextoDaMontagem, escreverEvento } from '../montagem/contexto'
import { montarComPendencias, type ResultadoDaMontagem } from '../montagem/resultado'
import { limparTexto } from '../montagem/textoDoCampo'
import { elementoXml } from '../montagem/xml'
import { conferirRubrica } from './conferirRubrica'

export interface EntradaDaRubrica extends EntradaDeTabela {
  /**
   * Without verba in the type, the event cannot come to depend on the link that entradaDaRubrica
   * removes.
   */
  dados: Omit<DadosDaRubrica, 'verba'>
}

/** A ligação com a verba é só nossa: mudá-la não muda o evento. */
export const entradaDaRubrica = ({
  empresaId,
  iniValid,
  fimValid = null,
  dados: { verba: _, observacao = null, ...dados },
}: RubricaDaEmpresa): EntradaDaRubrica => ({
  empresaId,
  iniValid,
  fimValid,
  dados: { ...dados, observacao },
})

export function montarS1010(entrada: EntradaDaRubrica, contexto: ContextoDaMontagem): ResultadoDaMontagem {
  const { empresaId, dados } = entrada
  const coletor = new ColetorDePendencias({ empresaId })
  conferirContextoDaMontagem(contexto, coletor, 'evtTab')
  const operacao = operacaoDaTabela(contexto, coletor)
  conferirValidade(coletor, entrada, 'a rubrica')
  conferirRubrica(coletor, dados)
  // Writes one element per name, in the order given; the tags are the very keys of dados, so
  // renaming a key would change the XML.
  const campos = (...nomes: (keyof typeof dados)[]) => nomes.map(nome => elementoXml(nome, dados[nome]))
  // The XML is written inside this function, handed over after the checks have filled the coletor.
  // dscRubr is cut to 100 characters and observacao to 255, with an empty observacao passed as
  // null.
  return montarComPendencias(coletor, () => {
    const identificacao = grupoDeIdentificacao('ideRubrica', entrada, campos('codRubr', 'ideTabRubr'))
    const conteudo = elementoXml('dadosRubrica', [
      elementoXml('dscRubr', cortarTexto(limparTexto(dados.dscRubr), 100)),
      ...campos('natRubr', 'tpRubr', 'codIncCP', 'codIncIRRF', 'codIncFGTS'),
      elementoXml('observacao', cortarTexto(limparTexto(dados.observacao), 255) || null),
    ])
    // The operation chosen earlier wraps the identification and the content, and entrada goes
    // along with them.
    return escreverEvento(contexto, { raiz: 'evtTabRubrica', especie: 'evtTab' }, [
      elementoXml('infoRubrica', [elementoDaOperacao(operacao, identificacao, conteudo, entrada)]),
    ])
  })
}
