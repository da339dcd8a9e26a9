import { rotuloDoCodigo, tiposDeDependente } from '@/cadastro/dominios'
import type { DependenteDoEsocial } from '@/cadastro/tipos'
import { soDigitos } from '@/data/texto/basico'
import { cortarTexto, dataDoCampo, simOuNao } from '../montagem/campos'
import { limparTexto } from '../montagem/textoDoCampo'
import { type ElementoXml, elementoXml, type FilhosXml } from '../montagem/xml'
import { type DadosPessoais, FORMA_DO_ESTADO_CIVIL } from './dadosPessoais'
import { elementoDeTexto } from './textoLivre'

const grupoDoEndereco = (endereco: NonNullable<DadosPessoais['endereco']>): ElementoXml =>
  elementoXml('endereco', [
    elementoXml('brasil', [
      elementoDeTexto('dscLograd', endereco.logradouro, 100),
      elementoDeTexto('nrLograd', limparTexto(endereco.numero) || 'S/N', 10),
      elementoDeTexto('complemento', endereco.complemento, 30),
      elementoDeTexto('bairro', endereco.bairro, 90),
      elementoXml('cep', endereco.cep),
      elementoXml('codMunic', endereco.codMunic),
      elementoXml('uf', endereco.uf),
    ]),
  ])

function grupoDaDeficiencia(deficiencia: DadosPessoais['deficiencia']): ElementoXml {
  const marcas = {
    defFisica: deficiencia.fisica,
    defVisual: deficiencia.visual,
    defAuditiva: deficiencia.auditiva,
    defMental: deficiencia.mental,
    defIntelectual: deficiencia.intelectual,
    reabReadap: deficiencia.reabilitado,
  }
  return elementoXml('infoDeficiencia', [
    ...Object.entries(marcas).map(([nome, marca]) => elementoXml(nome, simOuNao(marca))),
    // O esquema o dá por opcional, mas o governo o exige de todo celetista.
    elementoXml('infoCota', simOuNao(Object.values(marcas).includes(true))),
    elementoDeTexto('observacao', deficiencia.observacao, 255),
  ])
}

const OUTRO_DEPENDENTE = '99'

/** A ficha não diz de cada um se conta no imposto, no salário-família, nem se é incapaz. */
const grupoDoDependente = ({ tpDep, nome, dtNascto, cpf }: DependenteDoEsocial): ElementoXml =>
  elementoXml('dependente', [
    elementoXml('tpDep', tpDep),
    elementoDeTexto('nmDep', nome, 70),
    elementoXml('dtNascto', dataDoCampo(dtNascto, 'dtNascto')),
    elementoXml('cpfDep', soDigitos(cpf) || null),
    ...['depIRRF', 'depSF', 'incTrab'].map(marca => elementoXml(marca, 'N')),
    elementoXml('descrDep', tpDep === OUTRO_DEPENDENTE ? rotuloDoCodigo(tiposDeDependente, tpDep) : null),
  ])

/** O contato é opcional: o que o governo recusaria fica de fora, em vez de segurar o evento. */
function grupoDoContato({ telefone, email }: DadosPessoais['contato']): ElementoXml | null {
  const fone = /^\d{10,13}$/.test(telefone) ? telefone : null
  const correio = /^(?=.{6,60}$)[^\s@.][^\s@]*@[^\s@]+\.[^\s@.]+$/.test(cortarTexto(email)) ? email : null
  return fone || correio
    ? elementoXml('contato', [elementoXml('fonePrinc', fone), elementoXml('emailPrinc', correio)])
    : null
}

/** A admissão e a mudança de dados só diferem em `origem`: o nascimento numa, a nacionalidade na outra. */
export const filhosDaPessoa = (dados: DadosPessoais, origem: ElementoXml): FilhosXml => [
  elementoDeTexto('nmTrab', dados.nome, 70),
  elementoXml('sexo', dados.sexo),
  elementoXml('racaCor', dados.racaCor),
  elementoXml('estCiv', FORMA_DO_ESTADO_CIVIL.test(dados.estCiv) ? dados.estCiv : null),
  elementoXml('grauInstr', dados.grauInstr),
  elementoDeTexto('nmSoc', dados.nmSoc, 70),
  origem,
  dados.endereco && grupoDoEndereco(dados.endereco),
  grupoDaDeficiencia(dados.deficiencia),
  ...dados.dependentes.map(grupoDoDependente),
  grupoDoContato(dados.contato),
]
