import { FERIAS } from '@/cadastro/esocial/codigosDeAfastamento'
import type { Funcionario } from '@/cadastro/tipos'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { afastamentosDaPessoa, DIAS_PARA_TRAS, type RegistrosDaPessoa } from '../../afastamentos/afastamentosDaPessoa'
import type { TransferenciaEntreEmpresas } from './transferencia'

export interface AfastamentoQuePassa {
  /** Do afastamento e das datas dele: corrigido, volta a pedir atenção. */
  chave: string
  ficha: Funcionario
  transferencia: TransferenciaEntreEmpresas
  oQueHouve: string
}

/**
 * Os afastamentos que começaram na empresa de origem e acabaram na de destino. O governo quere-os nas duas, com a admissão por
 * transferência a levar o que estava em curso, e isso o sistema não monta.
 */
export function afastamentosQuePassam(
  transferencia: TransferenciaEntreEmpresas,
  registros: Omit<RegistrosDaPessoa, 'empresaId'>,
  hoje: Dia,
): AfastamentoQuePassa[] {
  const { dtTransf, empresaOrigemId: empresaId, mesmoEmpregador, afastamentosInformados = [] } = transferencia
  if (mesmoEmpregador) return []
  return afastamentosDaPessoa({ ...registros, empresaId }).flatMap(({ id, entrada: { inicio, fim } }) => {
    const [de, ate] = [inicio.dtIniAfast, fim?.dtTermAfast]
    const chave = [id, de, ate ?? ''].join('|')
    const passa = de < dtTransf && (!ate || (ate >= dtTransf && ate >= somarDias(hoje, -DIAS_PARA_TRAS)))
    if (!passa || afastamentosInformados.includes(chave)) return []
    const como = inicio.codMotAfast === FERIAS ? 'de férias' : 'com afastamento'
    const oQueHouve = `${como} ${ate ? `de ${diaBr(de)} a ${diaBr(ate)}` : `desde ${diaBr(de)}`}`
    return [{ chave, ficha: registros.ficha, transferencia, oQueHouve }]
  })
}
