import type { TabelaDeAcesso } from '@nuvem/comum/acesso'
import { type Ator, leituraDe } from '@/sessao/permissoes/ator'

const doServidor = (colecao: Parameters<typeof leituraDe>[0]) => ({ ...leituraDe(colecao), escreve: () => false })

export const acesso: TabelaDeAcesso<Ator> = {
  // Material: os saldos só mudam pelos documentos, e estes só pela ação do almoxarifado.
  almox_itens: doServidor('almox_itens'),
  almox_locais: doServidor('almox_locais'),
  almox_pessoas: doServidor('almox_pessoas'),
  almox_saldos: doServidor('almox_saldos'),
  almox_documentos: doServidor('almox_documentos'),
  almox_movimentos: doServidor('almox_movimentos'),
  almox_requisicoes: doServidor('almox_requisicoes'),
  almox_contagens: doServidor('almox_contagens'),
  almox_assinaturas: doServidor('almox_assinaturas'),
  almox_posses: doServidor('almox_posses'),

  // Bens
  ativos: { ...doServidor('ativos'), indices: [['posseId']] },
  ativos_eventos: doServidor('ativos_eventos'),
  ativos_faltas: doServidor('ativos_faltas'),
  patrimonio_anexos: doServidor('patrimonio_anexos'),
  patrimonio_auditorias: doServidor('patrimonio_auditorias'),
  patrimonio_os: doServidor('patrimonio_os'),
  patrimonio_papeis: doServidor('patrimonio_papeis'),
}
