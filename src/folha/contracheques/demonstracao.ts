import { createHash } from 'node:crypto'
import { Instante } from '@nuvem/comum/valores'
import type { Empresa, Funcionario } from '@/cadastro/tipos'
import { jsonCanonico } from '@/convencoes/contracheques/assinaturas'
import {
  COLECAO_CONTRACHEQUES,
  COLECAO_PORTAL_MARCAS,
  type Contracheque,
  idDoContracheque,
  type MarcaDoPortal,
  semLogoDaEmpresa,
} from '@/convencoes/contracheques/contracheque'
import type { RubricaDaEmpresa } from '@/convencoes/rubricas/rubricaDaEmpresa'
import { documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { comAsLinhas, type RegistroDe } from '../calculo/registrosDaFolha'
import { type CabecalhoDaFolha, FOLHA_COM_LINHAS } from '../folhaFechada'
import { type ContrachequeCongelado, contrachequesCongelados } from './contrachequesCongelados'

const UMA_HORA = 3_600_000

/** Publicado logo depois do fechamento; dois em cada três já foram abertos. */
function publicado(
  item: ContrachequeCongelado,
  posicao: number,
  { fechadaEm, fechadaPor }: CabecalhoDaFolha,
): Contracheque {
  const { funcionarioId, empresaId } = item
  const semLogo = semLogoDaEmpresa(item.contracheque)
  const { competencia, tipo } = semLogo
  const horasDepois = (horas: number) => Instante.deMillis(Date.parse(fechadaEm) + horas * UMA_HORA)
  return {
    ...{ funcionarioId, empresaId, competencia, tipo, documento: semLogo, publicadoPor: fechadaPor, ciencia: null },
    id: idDoContracheque(empresaId, competencia, tipo, funcionarioId),
    hash: createHash('sha256').update(jsonCanonico(semLogo)).digest('hex'),
    publicadoEm: horasDepois(1),
    abertoEm: posicao % 3 ? horasDepois(2 + posicao) : null,
  }
}

export const parte: ParteDaDemonstracao = {
  depoisDe: ['folha/fechamento', 'convencoes/rubricas'],
  gerar(_, acervo) {
    const [fichas, empresas] = [acervo<Funcionario>('funcionarios'), acervo<Empresa>('empresas')]
    const rubricas = acervo<RubricaDaEmpresa>('esocial_tabelas')
    const folhas = comAsLinhas(
      acervo<CabecalhoDaFolha>(FOLHA_COM_LINHAS.colecao),
      acervo<RegistroDe['linhasDoMes']>(FOLHA_COM_LINHAS.linhas),
    )
    const contracheques = folhas.flatMap(folha =>
      contrachequesCongelados({ fechamentos: [folha], competencia: folha.competencia, fichas, empresas, rubricas })
        .itens.filter(({ naoFecha }) => !naoFecha)
        .map((item, i) => publicado(item, i, folha)),
    )
    const marcas = empresas
      .filter(({ id }) => folhas.some(({ empresaId }) => empresaId === id))
      .map(({ id, nome, logoDataUrl = null, cor = null }): MarcaDoPortal => ({ id, nome, logoDataUrl, cor }))
    return [
      ...contracheques.map(contracheque => documento(COLECAO_CONTRACHEQUES, contracheque)),
      ...marcas.map(marca => documento(COLECAO_PORTAL_MARCAS, marca)),
    ]
  },
}
