import type { Empresa } from '@/cadastro/tipos'
import { type RubricaDaEmpresa, rubricaDaVerba } from '@/convencoes/rubricas/rubricaDaEmpresa'
import { RUBRICAS_PADRAO } from '@/convencoes/rubricas/rubricasPadrao'
import { naturezaNaData } from '@/convencoes/rubricas/tabela/naturezaNaData'
import { identificadorDaTabela } from '@/convencoes/rubricas/tabela/validarRubrica'
import { ehMes, type Mes, mesAnterior, proximaCompetencia } from '@/data/calendario/dias'

/** Desde quando a empresa envia por aqui; sem isso, o mês passado, que é a folha que costuma estar aberta. */
export const inicioDasRubricas = ({ esocial }: Pick<Empresa, 'esocial'>, mesDeHoje: Mes): Mes =>
  [esocial?.jaNoGoverno?.primeiraCompetencia, esocial?.iniValid].find(ehMes) ?? mesAnterior(mesDeHoje)

/** As rubricas do padrão que faltam: as das verbas que nenhuma rubrica da empresa atende. */
export function linhasDoPadrao(empresa: Empresa, linhas: readonly RubricaDaEmpresa[], mesDeHoje: Mes) {
  const ideTabRubr = identificadorDaTabela(empresa, linhas)
  return RUBRICAS_PADRAO.filter(
    ({ verba, codRubr }) => !rubricaDaVerba(linhas, verba) && !linhas.some(({ codigo }) => codigo === codRubr),
  ).map(padrao => {
    let iniValid = inicioDasRubricas(empresa, mesDeHoje)
    while (iniValid < mesDeHoje && !naturezaNaData(padrao.natRubr, iniValid).vigente)
      iniValid = proximaCompetencia(iniValid)
    return { iniValid, fimValid: null, dados: { ...padrao, ideTabRubr }, origemDaLinha: { tipo: 'padrao' as const } }
  })
}
