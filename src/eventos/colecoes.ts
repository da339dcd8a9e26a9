import type { ClienteDeEvento } from '@/cadastro/clienteDeEvento'
import type { Prestador } from '@/cadastro/prestador'
import type {
  AcessoDeTerceiro,
  BloqueioDeCadastro,
  CredencialDeTerceiro,
  DadosFiscaisDoPrestador,
  DesenhoDaAssinatura,
  Evento,
  EventoEmLista,
  HistoricoDoPrestador,
  LocalDeEvento,
  ModeloDeEquipe,
  PessoaDeTerceiro,
  PrecoDeEvento,
  RotaDaNoite,
  Terceiro,
  ValoresDoEvento,
} from './tipos'

declare module '@/data/leituras/colecoes' {
  interface Colecoes {
    cadastro_bloqueios: BloqueioDeCadastro
    eventos: Evento
    eventos_assinaturas: DesenhoDaAssinatura
    eventos_clientes: ClienteDeEvento
    eventos_em_lista: EventoEmLista
    eventos_locais: LocalDeEvento
    eventos_modelos: ModeloDeEquipe
    eventos_precos: PrecoDeEvento
    eventos_rotas: RotaDaNoite
    eventos_valores: ValoresDoEvento
    prestadores: Prestador
    prestadores_fiscal: DadosFiscaisDoPrestador
    prestadores_historico: HistoricoDoPrestador
    terceiros: Terceiro
    terceiros_acessos: AcessoDeTerceiro
    terceiros_credenciais: CredencialDeTerceiro
    terceiros_pessoas: PessoaDeTerceiro
  }
}
