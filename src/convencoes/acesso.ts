import type { TabelaDeAcesso } from '@nuvem/comum/acesso'
import { fechaAFolha } from '@/folha/direitos'
import { type Ator, cuidaDaPlataforma, leituraDe } from '@/sessao/permissoes/ator'
import { assinaOsCampos } from '@/sessao/permissoes/autoria'
import type { RegrasDeConfig } from '@/sessao/permissoes/config'
import { leColecaoInteira } from '@/sessao/permissoes/dados'
import { camposSoDe } from '@/sessao/permissoes/leitores'
import { gravaConfigDeContracheques, gravaContracheque } from './contracheques/regrasDeGravacao'
import { LEITORES_DA_MARCA } from './leitores'
import { gravaChavesDaRegua, gravaInstrumento, gravaSindicato } from './regua/regrasDeGravacao'

const SO_DA_EMPRESA = camposSoDe('da-empresa', LEITORES_DA_MARCA)

const ocultosDaMarca = ({ tipo, portal }: Ator) =>
  tipo === 'portal' ? SO_DA_EMPRESA.map(campo => `!${portal?.empresaId ?? ''}/${campo}`) : []

export const acesso: TabelaDeAcesso<Ator> = {
  '/convencoes': {
    le: quem => quem.isSuperAdmin || leColecaoInteira('convencoes', quem),
    escreve: cuidaDaPlataforma,
  },
  sindicatos: { ...leituraDe('sindicatos'), escreve: gravaSindicato },
  instrumentos: {
    ...leituraDe('instrumentos'),
    escreve: gravaInstrumento,
    // Em branco é ninguém: quem deixa um instrumento por outro entra no segundo no dia em que sai do primeiro.
    lembra: {
      porDia: { empresaIds: false, anexos: false, postosQueEscolheram: false, apagada: false },
      porPartes: { empresaIds: '', anexos: 'empresaId', postosQueEscolheram: '' },
    },
  },
  contracheques: {
    ...leituraDe('contracheques'),
    escreve: gravaContracheque,
    assina: assinaOsCampos({ publicadoPor: 'nome' }),
    indices: [['competencia'], ['funcionarioId', 'competencia']],
  },
  contracheques_importados: {
    ...leituraDe('contracheques_importados'),
    escreve: () => false,
    indices: [['competencia'], ['funcionarioId']],
  },
  contracheques_importacoes: {
    ...leituraDe('contracheques_importacoes'),
    escreve: () => false,
    indices: [['importadoEm']],
  },
  portal_marcas: { ...leituraDe('portal_marcas'), ocultos: ocultosDaMarca, escreve: fechaAFolha },
}

export const config: RegrasDeConfig = {
  'dp.enquadramentoSindical': { escreve: gravaChavesDaRegua },
  contracheques: { le: quem => leColecaoInteira('config', quem), escreve: gravaConfigDeContracheques },
}
