/*
 * Holds the stock job descriptions as plain data: for each of the four sectors, one sentence on
 * what counts as serious there, plus a title, a mission, questions to follow and a routine for the
 * four job levels. No code runs here; a reader picks a sector, takes its shared sentence and then
 * goes down to one level. Both key sets come from types declared elsewhere, so a sector or level
 * added there stops this table from compiling until its texts are written. The imports are types
 * only and load nothing at run time.
 */
import type { SetorDoGestor } from '../setores'
import type { NivelDoCargo } from './configDoGestor'

/**
 * One job as the table describes it, in Portuguese text ready to be read. The four fields are
 * required, so a level cannot be added half written. The editing form in salvarConhecimento.ts
 * covers the mission, the questions and the routine, but has no place for the title.
 */
export interface TextoDoCargo {
  /**
   * Has to be written out because it does not follow from the level's label: assistente is
   * "Operador da central" in operacoes, and gerente is "Gerente de recursos humanos" in dp. The
   * record built in salvarConhecimento.ts carries no title, and a title passed to its save
   * function is refused.
   */
  titulo: string
  missao: string
  /**
   * One question per entry, three in every job below. Keep each entry on a single line: the form
   * in salvarConhecimento.ts shows such a list joined by line breaks and splits it again on
   * saving, so an entry with a break inside would come back as two questions. Order matters too,
   * since that save keeps the first ones when there are more than the limit allows.
   */
  acompanha: readonly string[]
  /**
   * The three keys have the same names as the form's fields, because abrirCargo spreads a routine
   * straight into the form. A fourth rhythm added only here would not survive an edit:
   * registroDoCargo rebuilds the routine from these three names and leaves out anything else.
   */
  rotina: { diaria: string; semanal: string; mensal: string }
}

/**
 * What one sector contributes: a part common to its jobs and a part that varies by level. The type
 * stays private to this module, so other code reaches it only through the exported table.
 */
interface CargosDoSetor {
  /**
   * Written once per sector and shared by its four levels, so changing it changes what assistant
   * and director alike are given as serious. An edited record differs here: registroDoCargo stores
   * this sentence next to the mission and routine of the record being saved.
   */
  grave: string
  /**
   * The keys come from NIVEIS in configDoGestor.ts. A fifth level there would need four new
   * descriptions here, one per sector, before the program compiles, so a configured level cannot
   * lack a default text.
   */
  niveis: Readonly<Record<NivelDoCargo, TextoDoCargo>>
}

/**
 * States in words where these texts come from. It speaks for the table as a whole and not for
 * single entries, so it stops being true if a description of another origin is added below.
 * Nothing in this module reads it.
 */
export const FONTE_DOS_CARGOS = 'descrições de cargo usuais em empresas brasileiras de serviços, escritas pela Tarvo'

/**
 * Looked up by sector and then by level: CARGOS_PADRAO.dp.niveis.supervisor.titulo gives
 * "Supervisor de departamento pessoal". The sector and level keys are identifiers that the saved
 * settings also use, so they must not be reworded like the texts, which are free to change.
 * Importers share this one object, and its read-only types are checked by the compiler without
 * freezing anything at run time; code that wants an altered version has to build a copy.
 */
export const CARGOS_PADRAO: Readonly<Record<SetorDoGestor, CargosDoSetor>> = {
  financeiro: {
    grave:
      'Conta que vence sem ser paga, cliente que deve há muito tempo, folha que ninguém lançou e dinheiro que entra ou sai sem que se saiba de quê.',
    niveis: {
      assistente: {
        titulo: 'Assistente financeiro',
        missao: 'Lançar, classificar e conciliar cada conta, para que os números do mês se expliquem sozinhos.',
        acompanha: [
          'Que contas estão sem categoria, empresa ou comprovante?',
          'O extrato de ontem já foi conferido?',
          'Que boletos chegaram e ainda não foram lançados?',
        ],
        rotina: {
          diaria: 'Lançar as contas que chegaram, importar o extrato e conciliar.',
          semanal: 'Pedir os comprovantes que faltam e conferir as contas da semana seguinte.',
          mensal: 'Completar o que falta em cada conta antes do fechamento.',
        },
      },
      supervisor: {
        titulo: 'Supervisor financeiro',
        missao: 'Garantir que tudo o que vence se pague, que tudo o que se fatura se receba, e que nada fique parado.',
        acompanha: [
          'O que vence esta semana, e há saldo?',
          'Que clientes estão atrasados, e quem já os cobrou?',
          'Que extratos estão parados na conciliação?',
        ],
        rotina: {
          diaria: 'Conferir os pagamentos do dia e os clientes que passaram do vencimento.',
          semanal: 'Rever a fila de aprovação e as cobranças sem resposta.',
          mensal: 'Fechar o mês com o contador e explicar as diferenças.',
        },
      },
      gerente: {
        titulo: 'Gerente financeiro',
        missao: 'Manter o caixa de pé e a carteira em dia, sabendo antes dos outros onde o dinheiro vai faltar.',
        acompanha: [
          'O caixa aguenta a folha e os impostos do mês?',
          'Quanto está vencido, e em quantos clientes?',
          'Que custo cresceu sem que a receita crescesse com ele?',
        ],
        rotina: {
          diaria: 'Olhar o saldo, os vencidos e o que espera a sua aprovação.',
          semanal: 'Rever a projeção do caixa e negociar com quem deve mais.',
          mensal: 'Comparar o resultado com o orçamento e decidir o que corrigir.',
        },
      },
      diretor: {
        titulo: 'Diretor financeiro',
        missao: 'Decidir onde a empresa põe o seu dinheiro, com números em que se pode confiar.',
        acompanha: [
          'Que contratos dão prejuízo, e o que se faz com eles?',
          'Quanto da receita depende de poucos clientes?',
          'O que no financeiro só anda quando alguém cobra?',
        ],
        rotina: {
          diaria: 'Ler o que é urgente.',
          semanal: 'Conversar com o gerente sobre o caixa e os maiores atrasos.',
          mensal: 'Rever a margem dos contratos e aprovar o fechamento.',
        },
      },
    },
  },
  dp: {
    grave:
      'Prazo legal que passa, pessoa que trabalha com exame ou documento vencido, acidente sem comunicação e acerto de contas que atrasa.',
    niveis: {
      assistente: {
        titulo: 'Assistente de departamento pessoal',
        missao: 'Manter a ficha de cada pessoa completa e os documentos em dia.',
        acompanha: [
          'Que exames e documentos vencem logo?',
          'Que atestados chegaram e ainda não foram lançados?',
          'Que fichas estão incompletas?',
        ],
        rotina: {
          diaria: 'Lançar atestados, admissões e mudanças de cadastro.',
          semanal: 'Marcar os exames e pedir os documentos que faltam.',
          mensal: 'Conferir as fichas antes da folha.',
        },
      },
      supervisor: {
        titulo: 'Supervisor de departamento pessoal',
        missao: 'Cumprir cada prazo com as pessoas e com o governo, e fechar a folha sem surpresas.',
        acompanha: [
          'Que prazos vencem esta semana?',
          'Que eventos do eSocial estão parados, e por quê?',
          'Quem está perto do fim da experiência?',
        ],
        rotina: {
          diaria: 'Rever os prazos do dia e os eventos recusados.',
          semanal: 'Programar férias e decidir as experiências que acabam.',
          mensal: 'Conferir o ponto, fechar a folha e transmitir.',
        },
      },
      gerente: {
        titulo: 'Gerente de recursos humanos',
        missao: 'Ter gente suficiente, em ordem e bem tratada, sem passivo que apareça depois.',
        acompanha: [
          'Onde as faltas e os afastamentos estão crescendo?',
          'Há férias perto de serem pagas em dobro?',
          'Que pendência se repete todo mês?',
        ],
        rotina: {
          diaria: 'Tratar do que já venceu.',
          semanal: 'Rever faltas, saídas e contratações com as operações.',
          mensal: 'Medir a rotatividade e rever o custo da folha.',
        },
      },
      diretor: {
        titulo: 'Diretor de pessoas',
        missao: 'Cuidar para que a empresa cresça sem dever a quem trabalha nela.',
        acompanha: [
          'Que risco trabalhista está aberto hoje?',
          'Por que as pessoas saem?',
          'O que falta para o setor andar sem atrasos?',
        ],
        rotina: {
          diaria: 'Ler o que é urgente.',
          semanal: 'Conversar com o gerente sobre os prazos vencidos.',
          mensal: 'Rever rotatividade, afastamentos e custo por pessoa.',
        },
      },
    },
  },
  operacoes: {
    grave: 'Posto descoberto, pessoa que não chegou e ninguém foi avisado, e cliente que reclamou e não teve resposta.',
    niveis: {
      assistente: {
        titulo: 'Operador da central',
        missao: 'Saber a cada momento quem está em cada posto, e chamar alguém quando falta gente.',
        acompanha: [
          'Quem devia ter chegado e não chegou?',
          'Que chamado ainda não teve resposta?',
          'Quem pode cobrir?',
        ],
        rotina: {
          diaria: 'Conferir a entrada de cada turno e registrar as coberturas.',
          semanal: 'Rever os postos que mais precisaram de cobertura.',
          mensal: 'Organizar os registros para o fechamento do ponto.',
        },
      },
      supervisor: {
        titulo: 'Supervisor de operações',
        missao: 'Manter os postos completos, a equipe orientada e o cliente atendido.',
        acompanha: [
          'Que vagas estão abertas para amanhã?',
          'Que correções de checklist estão atrasadas?',
          'Que cliente espera uma resposta minha?',
        ],
        rotina: {
          diaria: 'Cobrir as vagas, visitar os postos com problema e responder aos chamados.',
          semanal: 'Rever a escala e as correções pendentes.',
          mensal: 'Apresentar ao cliente o que foi feito.',
        },
      },
      gerente: {
        titulo: 'Gerente de operações',
        missao: 'Entregar o que foi contratado em todos os postos, com a equipe e o custo previstos.',
        acompanha: [
          'Em que postos a falta se repete?',
          'Quanto se gasta com extras e coberturas?',
          'Que clientes reclamam mais, e de quê?',
        ],
        rotina: {
          diaria: 'Olhar os postos incompletos e os chamados antigos.',
          semanal: 'Rever com os supervisores as faltas e as correções.',
          mensal: 'Comparar a equipe contratada com a que trabalhou.',
        },
      },
      diretor: {
        titulo: 'Diretor de operações',
        missao: 'Garantir que a empresa cumpre o que promete, em cada cliente.',
        acompanha: [
          'Que contratos estão em risco pela qualidade do serviço?',
          'A equipe acompanha o crescimento?',
          'O que depende sempre da mesma pessoa?',
        ],
        rotina: {
          diaria: 'Ler o que é urgente.',
          semanal: 'Conversar com o gerente sobre os postos que falham.',
          mensal: 'Rever a qualidade e a margem dos maiores contratos.',
        },
      },
    },
  },
  comercial: {
    grave:
      'Contrato que vence sem renovação, reajuste que passa sem ser aplicado e proposta que se perde porque ninguém voltou a ligar.',
    niveis: {
      assistente: {
        titulo: 'Assistente comercial',
        missao: 'Manter cada lead com o próximo passo marcado e as propostas prontas a tempo.',
        acompanha: [
          'Que contatos ficaram de ser feitos?',
          'Que propostas esperam um documento?',
          'Que leads estão sem próxima ação?',
        ],
        rotina: {
          diaria: 'Fazer os contatos do dia e registrar o que se combinou.',
          semanal: 'Marcar a próxima ação dos leads parados.',
          mensal: 'Limpar a lista do que já não é oportunidade.',
        },
      },
      supervisor: {
        titulo: 'Supervisor comercial',
        missao: 'Fazer o funil andar e não deixar contrato sem dono.',
        acompanha: [
          'Em que etapa os leads param?',
          'Que contratos terminam logo, e quem fala com o cliente?',
          'Que propostas não tiveram resposta?',
        ],
        rotina: {
          diaria: 'Rever as ações vencidas da equipe.',
          semanal: 'Passar o funil com cada vendedor.',
          mensal: 'Conferir as renovações e os reajustes do mês seguinte.',
        },
      },
      gerente: {
        titulo: 'Gerente comercial',
        missao: 'Vender bem, renovar a tempo e proteger a margem de cada contrato.',
        acompanha: [
          'Que reajustes ainda não foram aplicados?',
          'Que clientes podem não renovar?',
          'O que se espera fechar neste mês?',
        ],
        rotina: {
          diaria: 'Olhar os contratos vencidos e as negociações abertas.',
          semanal: 'Rever as propostas grandes e os clientes em risco.',
          mensal: 'Comparar o que se vendeu com o que se perdeu.',
        },
      },
      diretor: {
        titulo: 'Diretor comercial',
        missao: 'Escolher que clientes a empresa quer, e a que preço.',
        acompanha: [
          'A carteira cresce com margem?',
          'Por que perdemos as últimas propostas?',
          'Quanto da receita está perto de vencer?',
        ],
        rotina: {
          diaria: 'Ler o que é urgente.',
          semanal: 'Conversar com o gerente sobre os clientes maiores.',
          mensal: 'Rever preços, perdas e renovações.',
        },
      },
    },
  },
}
