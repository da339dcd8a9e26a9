import type {
  AjustesDaEscala,
  EscalaZerada,
  Extra,
  LiberacaoDeEmergencia,
  Lotacao,
  LoteDeEscala,
  MovimentoDoPosto,
  Posto,
  Remanejo,
  ResumoDasVagas,
  RiscoDoPosto,
  TrocaDeEscala,
  Turno,
  ValorDoExtraNaTabela,
} from './tipos'

declare module '@nuvem/comum/colecoes' {
  interface Colecoes {
    escalas: Lotacao
    escalas_lotes: LoteDeEscala
    escalas_remanejos: Remanejo
    escalas_resumos: ResumoDasVagas
    escalas_trocas: TrocaDeEscala
    escalas_zeradas: EscalaZerada
    extras: Extra
    extras_tabela: ValorDoExtraNaTabela
    liberacoes_emergencia: LiberacaoDeEmergencia
    postos: Posto
    postos_movimentos: MovimentoDoPosto
    postos_risco: RiscoDoPosto
    turnos: Turno
  }
  // The name escalas occurs in both interfaces with different types: Lotacao as a collection,
  // AjustesDaEscala as a document.
  interface Documentos {
    escalas: AjustesDaEscala
  }
}
