/*
 * Builds the messages shown while example data is generated, searched for and cleaned up, choosing
 * singular or plural from the counts passed in.
 */
import { pluralizar } from '@/data/texto/basico'
import { mensagemDeErro } from '@/sessao/erros/frases'

export const AVISO_ANTES_DE_GERAR =
  '⚠️ Isto vai inserir dados de exemplo em vários módulos (Clientes, Postos, Faturas, Colaboradores, Ponto, Chamados e Despesas). Clique novamente para confirmar.'
export const GERADOS =
  '✅ Concluído! Dados de demonstração criados (todos etiquetados como demo). As 2 faturas nasceram como previstas — emita pelo Faturamento.'

export const registros = (n: number): string => pluralizar(n, 'registro', 'registros')

export const achados = (total: number): string =>
  total
    ? `Encontrei ${registros(total)} de demonstração. Revise a lista e confirme para apagar.`
    : '✅ Nenhum dado de demonstração encontrado — o sistema já está limpo.'

/**
 * `feitos` counts what was deleted and `ficaram` names what could not be. With 1 and an empty list
 * the text says "removido" and declares the system ready; with two names it says "2 fichas
 * ficaram" and lists both, without that declaration.
 */
export function limpezaConcluida(feitos: number, ficaram: readonly string[]): string {
  const removidos = `✅ Limpeza concluída: ${registros(feitos)} de demonstração ${feitos === 1 ? 'removido' : 'removidos'}.`
  if (!ficaram.length) return `${removidos} O sistema está pronto para produção.`
  const quantas =
    ficaram.length === 1 ? '1 ficha ficou porque ainda tem' : `${ficaram.length} fichas ficaram porque ainda têm`
  return `${removidos} ${quantas} histórico — exclua pela ficha: ${ficaram.join(', ')}.`
}

/**
 * With 3 done out of 10 the text opens with "Erro após 3/10", followed by the translated error.
 */
export const limpezaParada = (erro: unknown, feitos: number, total: number): string =>
  `Erro após ${feitos}/${total}: ${mensagemDeErro(erro, 'apagar os dados de exemplo')} — rode a análise de novo para continuar de onde parou.`
