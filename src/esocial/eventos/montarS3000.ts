/*
 * Builds the S-3000, the event that asks the government to exclude another one already sent. It
 * checks the context, the receipt and the CPF, gathers what is wrong in the coletor, and hands
 * montarComPendencias a callback that writes the XML.
 */
import { doCatalogo } from '@/cadastro/esocial/catalogoDeEventos'
import { ColetorDePendencias } from '@/cadastro/esocial/pendencia'
import { cpfValido } from '@/data/texto/documento'
import {
  type ContextoDaMontagem,
  conferirContextoDaMontagem,
  escreverEvento,
  FORMA_DO_RECIBO,
} from '../montagem/contexto'
import { localDaCorrecao } from '../montagem/local'
import { montarComPendencias, type ResultadoDaMontagem, semEntrada } from '../montagem/resultado'
import { elementoXml } from '../montagem/xml'

export interface EntradaDaExclusao {
  tpEvento: string
  nrRecEvt: string
  cpfTrab?: string
  /** Só dos periódicos: o mês, ou o ano do 13º. */
  perApur?: string
}

export function montarS3000(
  entrada: EntradaDaExclusao | null | undefined,
  contexto: ContextoDaMontagem,
): ResultadoDaMontagem {
  const coletor = new ColetorDePendencias()
  const central = localDaCorrecao.central()
  conferirContextoDaMontagem(contexto, coletor, 'exclusao')
  // Must return here: the destructuring below would throw on a null entry.
  if (!entrada) return semEntrada(coletor, 's3000.entrada', 'O evento a excluir não chegou ao montador.', central)
  const { tpEvento, nrRecEvt, cpfTrab, perApur } = entrada
  if (!FORMA_DO_RECIBO.test(nrRecEvt)) coletor.impede('s3000.recibo', 'Falta o recibo do evento a excluir.', central)
  // The CPF is demanded just of the types the catalogue marks as per worker; a table event goes
  // without it.
  if (doCatalogo(tpEvento)?.porTrabalhador && !cpfValido(cpfTrab))
    coletor.impede('s3000.cpf', 'O evento a excluir não traz um CPF válido.', central)
  // O pagamento é sempre mensal, e o leiaute recusa o indicativo nele.
  const indApuracao = tpEvento === 'S-1210' ? null : perApur?.length === 4 ? '2' : '1'
  // With perApur '2026' the indicator is '2', with '2026-10' it is '1', and for S-1210 it is null.
  // Without perApur the whole ideFolhaPagto group is left out, whatever the indicator.
  return montarComPendencias(coletor, () =>
    escreverEvento(contexto, { raiz: 'evtExclusao', especie: 'exclusao' }, [
      elementoXml('infoExclusao', [
        elementoXml('tpEvento', tpEvento),
        elementoXml('nrRecEvt', nrRecEvt),
        cpfTrab ? elementoXml('ideTrabalhador', [elementoXml('cpfTrab', cpfTrab)]) : null,
        perApur
          ? elementoXml('ideFolhaPagto', [elementoXml('indApuracao', indApuracao), elementoXml('perApur', perApur)])
          : null,
      ]),
    ]),
  )
}
