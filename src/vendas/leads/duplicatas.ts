import type { EtapaDoFunil, Oportunidade } from '@/cadastro/clientes/lead/tipos'
import { normalizarChave } from '@/data/chaves/catalogo'
import { paraComparar } from '@/data/texto/basico'
import { cnpjValido, cpfValido, formatarCnpj, formatarCpf } from '@/data/texto/documento'

export interface ClienteNoCrm {
  id: string
  nome: string
  cnpj?: string
}

type LeadNoCrm = Pick<Oportunidade, 'id' | 'nome' | 'cnpj' | 'etapa'>

export interface Duplicata {
  tipo: 'lead' | 'cliente'
  id: string
  nome: string
  motivo: 'cnpj' | 'nome'
  etapa?: EtapaDoFunil
}

export interface Candidato {
  id?: string
  nome?: string
  cnpj?: string
}

/** O documento como o sistema o compara; "" para o que não tem a forma de um CPF ou CNPJ. */
export const documentoComparavel = (cnpj: unknown): string => normalizarChave('documento', cnpj)

/** O CPF ou CNPJ pontuado, sem o que se escreveu em volta; "" para um que não confere. */
export function lerDocumento(texto: string): string {
  if (cnpjValido(texto)) return formatarCnpj(texto)
  const numero = documentoComparavel(texto)
  if (cnpjValido(numero)) return formatarCnpj(numero)
  return /^\d{11}$/.test(numero) && cpfValido(numero) ? formatarCpf(numero) : ''
}

const MENOR_NOME = 2

/** O nome sem acento, caixa nem pontuação; "" para um que não diz de quem é. */
export function nomeComparavel(nome: unknown): string {
  const comparavel = paraComparar(nome)
  return comparavel.length < MENOR_NOME ? '' : comparavel
}

interface Fichado extends Omit<Duplicata, 'motivo'> {
  documento: string
}

/** Quase toda chave é de um só: uma lista para cada uma custaria mais que todo o resto da conta. */
type Fichados = Map<string, Fichado | Fichado[]>

function fichar(mapa: Fichados, chave: string, fichado: Fichado): void {
  if (!chave) return
  const iguais = mapa.get(chave)
  if (Array.isArray(iguais)) iguais.push(fichado)
  else mapa.set(chave, iguais ? [iguais, fichado] : fichado)
}

/** Clientes e leads por documento e por nome: milhares de linhas se conferem sem comparar cada uma com cada lead. */
export class IndiceDeDuplicatas {
  private readonly porDocumento: Fichados = new Map()
  private readonly porNome: Fichados = new Map()

  constructor(leads: readonly LeadNoCrm[], clientes: readonly ClienteNoCrm[]) {
    // Os clientes primeiro: entre iguais, são eles que mais importam a quem vende.
    for (const { id, nome, cnpj } of clientes)
      this.incluir({ tipo: 'cliente', id, nome, documento: documentoComparavel(cnpj) })
    for (const lead of leads) this.incluirLead(lead)
  }

  incluirLead({ id, nome, cnpj, etapa }: LeadNoCrm): void {
    this.incluir({ tipo: 'lead', id, nome, etapa, documento: documentoComparavel(cnpj) })
  }

  private incluir(fichado: Fichado): void {
    fichar(this.porDocumento, fichado.documento, fichado)
    fichar(this.porNome, nomeComparavel(fichado.nome), fichado)
  }

  /** Os de mesmo documento antes dos de mesmo nome. */
  procurar({ id, nome, cnpj }: Candidato): Duplicata[] {
    const documento = documentoComparavel(cnpj)
    const achadas: Duplicata[] = []
    const juntar = (iguais: Fichado | Fichado[] = [], motivo: Duplicata['motivo']) => {
      for (const { documento: dele, ...quem } of [iguais].flat()) {
        // Com documentos diferentes, são duas empresas de mesmo nome.
        const outraEmpresa = motivo === 'nome' && documento && dele
        if (!outraEmpresa && (quem.tipo === 'cliente' || quem.id !== id)) achadas.push({ ...quem, motivo })
      }
    }
    juntar(this.porDocumento.get(documento), 'cnpj')
    juntar(this.porNome.get(nomeComparavel(nome)), 'nome')
    return achadas
  }
}

/** O cliente que o lead já é: pelo documento, pelo vínculo guardado ou, na falta deles, pelo nome. */
export function clienteDoLead<C extends ClienteNoCrm>(
  lead: Pick<Oportunidade, 'nome' | 'cnpj' | 'clienteId'>,
  clientes: readonly C[],
): C | null {
  const documento = documentoComparavel(lead.cnpj)
  const nome = nomeComparavel(lead.nome)
  const doDocumento = ({ cnpj }: C) => !!documento && documentoComparavel(cnpj) === documento
  const doNome = (cliente: C) =>
    !!nome && nomeComparavel(cliente.nome) === nome && !(documento && documentoComparavel(cliente.cnpj))
  return clientes.find(doDocumento) ?? clientes.find(({ id }) => id === lead.clienteId) ?? clientes.find(doNome) ?? null
}
