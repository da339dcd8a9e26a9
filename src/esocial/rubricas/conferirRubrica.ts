/*
 * Checks one rubrica before its S-1010 is built and reports each obstacle to the coletor it
 * receives, returning nothing. Text fields go first, then formats, then the incidências, and last
 * the rules that cross several fields. Apart from an absent rubrica, a problem does not stop the
 * checks, so one pass can gather several.
 */
import type { ColetorDePendencias } from '@/cadastro/esocial/pendencia'
import { textoDaIncidencia } from '@/convencoes/rubricas/incidencias'
import type { DadosDaRubrica } from '@/convencoes/rubricas/rubricaDaEmpresa'
import { limparTexto, textoDoCampoDoEvento } from '../montagem/textoDoCampo'

const NA_CENTRAL = { tela: 'esocial', campo: 'rubricas' }
export const NATUREZA_DO_ECONSIGNADO = '9253'
const FGTS_DO_ECONSIGNADO = '31'

/** O que o governo recusaria no S-1010 desta rubrica. Os códigos de incidência são os mesmos em todo leiaute em uso. */
export function conferirRubrica(coletor: ColetorDePendencias, dados: DadosDaRubrica | null | undefined): void {
  const impede = (chave: string, frase: string) => coletor.impede(`rubrica.${chave}`, frase, NA_CENTRAL)
  if (!dados) {
    impede('ausente', 'A rubrica não chegou ao montador.')
    return
  }

  // A field left undefined becomes empty text, so it fails its own test below and the message does
  // not quote "undefined".
  const { natRubr = '', tpRubr = '', codIncCP = '', codIncIRRF = '', codIncFGTS = '' } = dados
  const codigo = textoDoCampoDoEvento(coletor, dados.codRubr, {
    chave: 'rubrica.codRubr',
    rotulo: 'o código da rubrica',
    limite: 30,
    onde: NA_CENTRAL,
  })
  // Called for what it reports to the coletor; its returned text is not used, unlike the codigo
  // above, which goes into the messages.
  textoDoCampoDoEvento(coletor, dados.ideTabRubr, {
    chave: 'rubrica.ideTabRubr',
    rotulo: 'o identificador da tabela de rubricas',
    limite: 8,
    onde: NA_CENTRAL,
  })
  const rubrica = `rubrica "${codigo}"`

  if (!limparTexto(dados.dscRubr)) impede('dscRubr', `Falta o nome de a ${rubrica}.`)
  if (!/^\d{4}$/.test(natRubr)) impede('natRubr', `Falta a natureza (Tabela 03, 4 dígitos) de a ${rubrica}.`)
  if (!/^[1-4]$/.test(tpRubr)) impede('tpRubr', `Falta dizer se a ${rubrica} é provento, desconto ou informativa.`)

  // A code such as "91" gets the processo message and skips the lookup, so the same field is not
  // reported twice.
  if (/^9\d$/.test(codIncCP))
    impede(
      'processo',
      `A ${rubrica} usa incidência suspensa por processo (9X): exige o S-1070, que o sistema ainda não envia.`,
    )
  else if (!textoDaIncidencia('codIncCP', codIncCP))
    impede('codIncCP', `A incidência de Previdência de a ${rubrica} ("${codIncCP}") não vale neste leiaute.`)

  // Takes two to four digits starting with 9: "91" and "9011" stop here, while a lone "9" goes on
  // to textoDaIncidencia.
  if (/^9\d{1,3}$/.test(codIncIRRF))
    impede('processo', `A ${rubrica} usa incidência de IRRF suspensa por processo: exige o S-1070.`)
  else if (!textoDaIncidencia('codIncIRRF', codIncIRRF))
    impede('codIncIRRF', `A incidência de IRRF de a ${rubrica} ("${codIncIRRF}") não existe na Tabela 21 vigente.`)

  if (/^9\d$/.test(codIncFGTS))
    impede('processo', `A ${rubrica} usa incidência de FGTS suspensa por processo: exige o S-1070.`)
  else if (!textoDaIncidencia('codIncFGTS', codIncFGTS))
    impede('codIncFGTS', `A incidência de FGTS de a ${rubrica} ("${codIncFGTS}") não existe.`)

  // Natureza 9253 and FGTS 31 require each other. 9253 with tipo "2" and FGTS "31" passes both
  // tests, 9253 with FGTS "11" fails this one, and natureza "1000" with FGTS "31" fails the next.
  if (natRubr === NATUREZA_DO_ECONSIGNADO && (tpRubr !== '2' || codIncFGTS !== FGTS_DO_ECONSIGNADO))
    impede('econsignado', `A ${rubrica} é do eConsignado (9253): tem de ser desconto e FGTS 31.`)
  if (natRubr !== NATUREZA_DO_ECONSIGNADO && codIncFGTS === FGTS_DO_ECONSIGNADO)
    impede('econsignado', `O FGTS 31 só vale para a natureza 9253 (eConsignado) — a ${rubrica}.`)
  if (tpRubr === '4' && !limparTexto(dados.observacao))
    impede('observacao', `A ${rubrica} é informativa dedutora: a observação é obrigatória.`)
}
