import type { ModeloDoSistema } from '@/data/salas/aviso'
import { catalogoDeAvisos } from '../avisar/catalogoDeAvisos'

export const IDIOMA_DOS_MODELOS = 'pt_BR'

/** Para quem atende falar com alguém que não escreveu nas últimas 24 horas. */
const DO_ATENDIMENTO: readonly ModeloDoSistema[] = [
  {
    nome: 'retomar_conversa',
    categoria: 'UTILITY',
    corpo: 'Olá, {{1}}! Aqui é da {{2}}. Podemos continuar a nossa conversa por aqui?',
    exemplos: ['Ana', 'Alfa Serviços'],
  },
  {
    nome: 'recado_da_equipe',
    categoria: 'UTILITY',
    corpo: 'Olá, {{1}}! Temos um recado para você sobre {{2}}. Responda esta mensagem para falar com a equipe.',
    exemplos: ['Ana', 'a sua escala de amanhã'],
  },
]

/** Os do atendimento e os dos avisos de cada sala: é o que se cria na conta de cada empresa. */
export const modelosDoSistema: readonly ModeloDoSistema[] = [
  ...DO_ATENDIMENTO,
  ...catalogoDeAvisos.flatMap(({ modeloWhatsapp }) => modeloWhatsapp ?? []),
]
