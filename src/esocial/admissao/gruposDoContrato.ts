/*
 * Translates the contract entry into XML groups: regime, apprenticeship, and `infoContrato` with
 * pay, duration, workplace and working hours. The functions hold no collector and report nothing:
 * a value that does not fit is left out or replaced by a default, so problems have to be raised
 * before they run. The sequence of children is the sequence written to the event.
 */
import { limparDocumento } from '@/data/texto/documento'
import { dataDoCampo, valorDoCampo } from '../montagem/campos'
import { type ElementoXml, elementoXml, type FilhosXml } from '../montagem/xml'
import { PRAZO_DETERMINADO } from './categoria'
import type { ContratoDaEntrada } from './contrato'
import { grupoDaJornada } from './jornada'
import { elementoDeTexto } from './textoLivre'

/** Com horário, urbano, e o sindicato. */
export const filhosDoRegime = ({ dtBase, cnpjSindCategProf }: ContratoDaEntrada): FilhosXml => [
  elementoXml('tpRegJor', '1'),
  elementoXml('natAtividade', '1'),
  elementoXml('dtBase', /^([1-9]|1[0-2])$/.test(String(dtBase)) ? dtBase : null),
  elementoXml('cnpjSindCategProf', cnpjSindCategProf),
]

/**
 * `indAprend` decides how the entity is identified: '1' writes `cnpjEntQual`, any other filled
 * value writes `tpInsc` with `nrInsc`. `tpInsc` stays '2' only when it is exactly '2'; empty or
 * null becomes '1'. Without `indAprend` there is no group at all.
 */
export function grupoDoAprendiz({ aprendiz }: ContratoDaEntrada): ElementoXml | null {
  if (!aprendiz?.indAprend) return null
  const { indAprend, cnpjEntQual, tpInsc, nrInsc, cnpjPrat } = aprendiz
  return elementoXml('aprend', [
    elementoXml('indAprend', indAprend),
    ...(indAprend === '1'
      ? [elementoXml('cnpjEntQual', limparDocumento(cnpjEntQual))]
      : [elementoXml('tpInsc', tpInsc === '2' ? '2' : '1'), elementoXml('nrInsc', limparDocumento(nrInsc))]),
    elementoXml('cnpjPrat', limparDocumento(cnpjPrat) || null),
  ])
}

/** `clauAssec` só existe na admissão. */
export function grupoDoContrato(contrato: ContratoDaEntrada, clauAssec?: 'S' | 'N'): ElementoXml {
  // `dtTerm` and `clauAssec` depend on `tpContr`, so an end date left over in an open-ended
  // contract is neither converted nor written.
  const { tpContr, dtTerm } = contrato
  return elementoXml('infoContrato', [
    elementoDeTexto('nmCargo', contrato.nmCargo, 100),
    elementoXml('CBOCargo', contrato.cboCargo),
    elementoXml('codCateg', contrato.codCateg),
    elementoXml('remuneracao', [
      elementoXml('vrSalFx', valorDoCampo(contrato.salarioCentavos, 'vrSalFx')),
      elementoXml('undSalFixo', contrato.undSalFixo),
    ]),
    elementoXml('duracao', [
      elementoXml('tpContr', tpContr),
      ...(tpContr === PRAZO_DETERMINADO
        ? [elementoXml('dtTerm', dataDoCampo(dtTerm, 'dtTerm')), elementoXml('clauAssec', clauAssec)]
        : []),
    ]),
    elementoXml('localTrabalho', [
      elementoXml('localTrabGeral', [
        elementoXml('tpInsc', '1'),
        elementoXml('nrInsc', contrato.cnpjLocal),
        elementoDeTexto('descComp', contrato.descLocal, 80),
      ]),
    ]),
    grupoDaJornada(contrato.horario),
  ])
}
