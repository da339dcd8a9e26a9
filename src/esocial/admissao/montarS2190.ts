/*
 * Assembles the S-2190, the short preliminary admission, from the person's identification and a
 * few contract fields. The context and vínculo checks share one collector, which goes to
 * `montarComPendencias` together with the function that writes the event. Writing thus sits behind
 * the checks, and a new check belongs before that call.
 */
import { ColetorDePendencias } from '@/cadastro/esocial/pendencia'
import { dataDoCampo, valorDoCampo } from '../montagem/campos'
import { type ContextoDaMontagem, conferirContextoDaMontagem, escreverEvento } from '../montagem/contexto'
import { montarComPendencias, type ResultadoDaMontagem } from '../montagem/resultado'
import { elementoXml } from '../montagem/xml'
import { conferirVinculo, type VinculoDoEvento } from '../pessoas/desligamento/identificacao'
import type { ContratoDaEntrada } from './contrato'

/**
 * The contract fields are picked from `ContratoDaEntrada`, so their types follow the full
 * admission's. `cpf` and `matricula`, also written to the event, come from `VinculoDoEvento`.
 */
export interface EntradaDaAdmissaoPreliminar
  extends VinculoDoEvento,
    Pick<
      ContratoDaEntrada,
      'dtAdm' | 'codCateg' | 'cboCargo' | 'salarioCentavos' | 'undSalFixo' | 'tpContr' | 'dtTerm'
    > {
  dtNascto: string
}

export function montarS2190(entrada: EntradaDaAdmissaoPreliminar, contexto: ContextoDaMontagem): ResultadoDaMontagem {
  const coletor = new ColetorDePendencias(entrada)
  // The same 'trab_admissao' is given here and to `escreverEvento`; keep them equal, so that the
  // context is checked for the kind of event actually written.
  conferirContextoDaMontagem(contexto, coletor, 'trab_admissao')
  conferirVinculo(coletor, entrada)
  return montarComPendencias(coletor, () =>
    escreverEvento(contexto, { raiz: 'evtAdmPrelim', especie: 'trab_admissao' }, [
      elementoXml('infoRegPrelim', [
        elementoXml('cpfTrab', entrada.cpf),
        elementoXml('dtNascto', dataDoCampo(entrada.dtNascto, 'dtNascto')),
        elementoXml('dtAdm', dataDoCampo(entrada.dtAdm, 'dtAdm')),
        elementoXml('matricula', entrada.matricula),
        elementoXml('codCateg', entrada.codCateg),
        elementoXml('natAtividade', '1'),
        elementoXml('infoRegCTPS', [
          elementoXml('CBOCargo', entrada.cboCargo),
          elementoXml('vrSalFx', valorDoCampo(entrada.salarioCentavos, 'vrSalFx')),
          elementoXml('undSalFixo', entrada.undSalFixo),
          elementoXml('tpContr', entrada.tpContr),
          elementoXml('dtTerm', entrada.dtTerm),
        ]),
      ]),
    ]),
  )
}
