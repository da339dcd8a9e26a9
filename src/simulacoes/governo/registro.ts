import { RUBRICAS_PADRAO } from '@/convencoes/rubricas/rubricasPadrao'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { type NoDoXml, primeiroNo, textoDoNo } from '@/data/servidor/governo/lerXml'
import type { GovernoDeTeste } from '@/esocial/servidor/governo/paraTestes'

/*
 * O que o governo sabe de quem trabalha, só pelos eventos que aceitou, na ordem em que os aceitou, lidos como os leiautes mandam. O
 * que ele recusaria, e o governo de teste deixa passar, fica em `recusas`.
 */

const CAMPOS = [
  ...['cpfTrab', 'matricula', 'dtAdm', 'dtAlteracao', 'dtDeslig', 'dtIniAfast', 'dtTermAfast', 'codMotAfast'],
  ...['vrSalFx', 'cnpjSindCategProf', 'horNoturno', 'nmCargo'],
] as const

type Evento = Record<(typeof CAMPOS)[number] | 'raiz' | 'local', string>

/** O contrato de um dia, nos valores que os eventos levam. */
export type Contrato = Record<'Salário' | 'Cargo' | 'Local' | 'Sindicato' | 'Noturno' | 'Afastamento', string>

const MUDANCAS = ['evtAltContratual', 'evtAltCadastral']
const DO_CONTRATO = [...MUDANCAS, 'evtAfastTemp', 'evtDeslig']

/** Com quantos dias de antecedência se informam as férias e a prorrogação da licença-maternidade. */
const ANTECEDENCIA: Partial<Record<string, number>> = { 15: 60, 18: 120 }

export function abrirRegistro(governo: GovernoDeTeste) {
  const eventos = new Map<string, Evento>()
  const recusas: string[] = []

  /** Os eventos de uma pessoa, menos o que se está a retificar. */
  function pessoa(cpf: string, menos = '') {
    const dela = [...eventos].flatMap(([recibo, um]) => (um.cpfTrab === cpf && recibo !== menos ? um : []))
    const da = (raiz: string) => dela.filter(um => um.raiz === raiz)
    const ultimo = (raiz: string, campo: 'dtAdm' | 'dtAlteracao', ate: Dia, desde: Dia = '') =>
      da(raiz)
        .filter(um => desde <= um[campo] && um[campo] <= ate)
        .sort((a, b) => a[campo].localeCompare(b[campo]))
        .at(-1)
    const fins = da('evtAfastTemp').filter(um => !um.dtIniAfast)
    return {
      da,
      admissao: (em: Dia) => ultimo('evtAdmissao', 'dtAdm', em),
      mudanca: (desde: Dia, em: Dia) => ultimo('evtAltContratual', 'dtAlteracao', em, desde),
      saiu: (desde: Dia, em: Dia) => da('evtDeslig').some(um => desde <= um.dtDeslig && um.dtDeslig < em),
      /** O começo e o fim podem vir juntos, ou em dois eventos. */
      afastamentos: da('evtAfastTemp')
        .filter(um => um.dtIniAfast)
        .map(({ dtIniAfast: de, dtTermAfast, codMotAfast: codigo }) => {
          const noutro = fins.map(um => um.dtTermAfast).filter(fim => fim >= de)
          return { de, codigo, ate: dtTermAfast || noutro.sort()[0] || '9999' }
        }),
    }
  }

  function porqueRecusa(evento: Evento, superado: string): string | false {
    const { raiz, cpfTrab, dtIniAfast: de, dtTermAfast: fim } = evento
    if (superado && !eventos.has(superado)) return 'não há o que retificar ou excluir'
    const dela = pessoa(cpfTrab, superado)
    if (raiz === 'evtAdmissao') {
      const outra = dela.admissao('9999')
      return !!outra && !dela.saiu(outra.dtAdm, evento.dtAdm) && 'a pessoa já está admitida'
    }
    if (!DO_CONTRATO.includes(raiz)) return false
    const dia = evento.dtAlteracao || de || fim || evento.dtDeslig
    const admissao = dela.admissao(dia)
    if (!admissao) return `a pessoa não está admitida em ${dia}`
    if (evento.matricula && evento.matricula !== admissao.matricula) return 'a matrícula não é a da admissão'
    if (dela.saiu(admissao.dtAdm, dia)) return `a pessoa já tinha saído em ${dia}`
    if (raiz === 'evtDeslig') {
      const mudancas = dela.da('evtAltContratual').map(um => um.dtAlteracao)
      const depois = [...mudancas, ...dela.afastamentos.map(um => um.de)].find(um => um > dia)
      if (depois) return `ainda lá está o que começa em ${depois}, depois de ${dia}`
      return dela.da(raiz).some(um => um.dtDeslig >= admissao.dtAdm) && 'a pessoa já saiu'
    }
    if (MUDANCAS.includes(raiz)) {
      if (dia > hoje()) return `${dia} ainda não chegou`
      return dela.da(raiz).some(um => um.dtAlteracao === dia) && `já há outra mudança em ${dia}`
    }
    if (!de)
      return !dela.afastamentos.some(um => um.de <= fim && um.ate === '9999') && 'nenhum afastamento espera o fim'
    if (de > somarDias(hoje(), ANTECEDENCIA[evento.codMotAfast] ?? 0)) return `${de} ainda não chegou`
    return dela.afastamentos.some(um => um.de <= (fim || '9999') && de <= um.ate) && `já está afastada em ${de}`
  }

  function receber(no: NoDoXml, recibo: string) {
    const campos = Object.fromEntries(CAMPOS.map(campo => [campo, textoDoNo(no, campo)])) as Evento
    const local = textoDoNo(primeiroNo(no, 'localTrabGeral'), 'nrInsc')
    const evento: Evento = { ...campos, local, raiz: no.localName! }
    const superado = textoDoNo(primeiroNo(no, 'ideEvento'), 'nrRecibo') || textoDoNo(no, 'nrRecEvt')
    const recusa = porqueRecusa(evento, superado)
    if (recusa) recusas.push(`${evento.raiz} de ${evento.cpfTrab}, em ${hoje()}: ${recusa}`)
    eventos.delete(superado)
    if (evento.raiz !== 'evtExclusao') eventos.set(recibo, evento)
  }

  // Cada empresa fala com um governo que ainda não sabe nada dela.
  governo.aceitos.clear()
  governo.ensaio.rubricas = new Map(
    RUBRICAS_PADRAO.map(rubrica => [rubrica.codRubr, { ...rubrica, ideTabRubr: 'TARVO' }]),
  )
  governo.aoAceitar = receber

  return {
    /** O que ele recusaria do que recebeu desde a última vez. */
    ouvir: () => recusas.splice(0),

    /** O que ele responde sobre uma pessoa; nulo nos dias em que não trabalha na empresa. */
    sobre(cpf: string): (dia: Dia) => Contrato | null {
      const dela = pessoa(cpf)
      return dia => {
        const admissao = dela.admissao(dia)
        if (!admissao || dela.saiu(admissao.dtAdm, dia)) return null
        const { vrSalFx, nmCargo, local, cnpjSindCategProf, horNoturno } = dela.mudanca(admissao.dtAdm, dia) ?? admissao
        return {
          Salário: vrSalFx,
          Cargo: nmCargo,
          Local: local,
          Sindicato: cnpjSindCategProf,
          Noturno: horNoturno,
          Afastamento: dela.afastamentos.find(um => um.de <= dia && dia <= um.ate)?.codigo ?? '',
        }
      }
    },
  }
}
