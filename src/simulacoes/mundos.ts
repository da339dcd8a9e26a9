/*
 * Sem mais nada, uma simulação vive a empresa que os autores dela tinham em mente. MUNDO=<nome>, antes do comando, muda os costumes dos
 * bancos, dos clientes ou da gente, e deixa a verdade e o escritório como são. Num mundo destes nada reprova o teste: lê-se o que
 * CONTA=1 diz.
 */
export type Mundo =
  | 'comum'
  /** `pagamentos`: a folha sai num débito ou em dois; uns salários voltam, e pagam-se outra vez a outra pessoa, por outro banco ou tarde. */
  | 'folha'
  /** `pagamentos`: vários tributos numa guia, estimativas muito longe, aluguéis reajustados, fornecedores que devolvem uma parte. */
  | 'contas'
  /** `recebimentos`: os clientes retêm outros tributos que não os da nota. */
  | 'retencao'
  /** `recebimentos`: um paga por vários clientes. */
  | 'grupo'
  /** `recebimentos`: as administradoras pagam pelos condomínios, e uma delas também é cliente. */
  | 'administradora'
  /** `recebimentos`: os boletos de um dia creditam-se numa soma só, menos a tarifa do banco. */
  | 'boletos'
  /** `recebimentos`: bancos que escrevem vinte letras, ou o nome de quem assinou o Pix. */
  | 'textos'
  /** `recebimentos`: um cliente grande, com nove contratos, e quatro pequenos. */
  | 'pequena'
  /** `recebimentos`: entram também empréstimos, resgates e dinheiro do dono, do valor que um cliente pagaria. */
  | 'emprestimos'
  /**
   * `noites`, `almoxarifado`, `chaves`, `frota`, `telefones`: o que corre mal de vez em quando corre mal a toda a hora.
   * `salarios`, `governo`, `beneficios`: também escalas 6x1, 5x1, 4x2 e 24x72, feriados trabalhados, duas convenções, e quem apanhe o
   * trem com o cartão de outra operadora.
   */
  | 'dificil'
  /** `limpeza`, `faturasDaLimpeza`: três estados, dois sindicatos, matriz e filial, e quem passe de umas coisas às outras. */
  | 'limpeza'
  /** `condominio`: quem emprega a sua própria gente, e não tem contrato nem fatura. */
  | 'condominio'
  /**
   * `virada`: de outubro a abril, com o mínimo, as tabelas e o acordo a sair depois de pagas férias, folhas e saídas.
   * `salarios`, `governo`, `beneficios`, `surdo`: vivem estes meses, com a lei que já conhecem.
   */
  | 'virada'
  /** `extratos`: como o banco numera os movimentos de cada extrato que se baixa. */
  | Numeracao

export type Numeracao = 'uuid' | 'desde1' | 'doFim' | 'porDia' | 'inventa' | 'documento' | 'mudaTexto'

export const MUNDO = (process.env.MUNDO || 'comum') as Mundo

/** O que muda em MUNDO=dificil: quantas vezes, ou quanto. */
export const conforme = <T>(comum: T, dificil: T): T => (MUNDO === 'dificil' ? dificil : comum)

/** De quando a quando vive inteira a empresa de `salarios`, `governo`, `beneficios` e `surdo`. */
export const PERIODO =
  MUNDO === 'virada' ? { comeca: '2026-10-01', acaba: '2027-04-30' } : { comeca: '2026-01-01', acaba: '2026-12-31' }
